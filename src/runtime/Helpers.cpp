#include "runtime/Helpers.h"

#include "base/Log.h"
#include "base/Texts.h"
#include "engine/App.h"
#include "engine/Object.h"

#include <fmt/format.h>

#include <cstdlib>

namespace Kwy {

std::vector<int> Helpers::ParseStringToIntArray(std::string_view text) {
    std::vector<int> numbers;
    for (const std::string& piece : Split(text, ','))
        numbers.push_back(ParseInt(piece));
    return numbers;
}

std::optional<std::vector<int>> Helpers::TryParseStringToIntArray(std::string_view text) {
    if (Length(text) < 2) {
        const std::optional<int> number = TryParseInt(text);
        return number ? std::optional(std::vector{*number}) : std::nullopt;
    }
    std::vector<int> numbers;
    for (const std::string& piece : Split(text, ','))
        numbers.push_back(TryParseInt(piece).value_or(0));
    return numbers;
}

std::optional<std::vector<std::string>>
Helpers::ReadStringAsListOfStrings(std::string_view sourceValue) {
    if (sourceValue.find(',') == std::string_view::npos)
        return std::nullopt;
    return Split(sourceValue, ',');
}

std::uint64_t Helpers::FormatFileSize(std::uint64_t size, std::string& unit) {
    constexpr const char* TIMES[] = {"", "K", "M", "G"};
    int step = 0;
    for (; size >= 1024 && step < 3; ++step)
        size /= 1024;
    const std::string id = "ID_BYTE", byte = App::Current().TextOf(id); // "Mo" in French
    unit = TIMES[step] + (byte == id ? "B" : byte);
    return size;
}

std::string Helpers::FormatFileSize(std::uint64_t size) {
    std::string unit;
    const std::uint64_t amount = FormatFileSize(size, unit);
    return fmt::format("{} {}", amount, unit);
}

std::string Helpers::DateTimeToString(DateTime value, bool dayOnly) {
    if (!dayOnly)
        return DateText(value);
    const DateFields day = value.Fields();
    return fmt::format("{:02}-{:02}-{:04}", day.day, day.month, day.year);
}

Color Helpers::GetColorFromHex(std::string_view hexColor) {
    std::string digits = UpperCase(hexColor);
    if (digits.size() < 6)
        digits.insert(0, 6 - digits.size(), '0');
    const auto part = [&](int at) {
        return float(16 * HexToInt(digits[at]) + HexToInt(digits[at + 1])) / 255;
    };
    return {part(0), part(2), part(4)};
}

int Helpers::HexToInt(char hexChar) {
    if (hexChar >= '0' && hexChar <= '9')
        return hexChar - '0';
    return hexChar >= 'A' && hexChar <= 'F' ? hexChar - 'A' + 10 : -1;
}

Color Helpers::GetColorForPercentage(float percentage, bool opposite) {
    const float falling = percentage < 0.5f ? 1 : 1 / percentage - 1;
    const float rising = 2 * percentage;
    return opposite ? Color{falling, rising, 0} : Color{rising, falling, 0};
}

void Helpers::EnableElements(const std::vector<Ref<Object>>& elements, int amount,
                             bool hideEverything) {
    if (!elements.empty() && elements.front() && elements.front()->Parent())
        elements.front()->Parent()->SetActive(!hideEverything);
    for (int i = 0; i < int(elements.size()); ++i)
        if (elements[i])
            elements[i]->SetActive(i < amount);
}

void Helpers::DefaultOrbituneErrorHandling(const ErrorPtr& error,
                                           const Callback<void(std::string)>& errorCallback) {
    errorCallback(error && !error->Message().empty() ? error->Message() : "Server generic error");
}

} // namespace Kwy
