#include "crosspromo/Promotion.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "base/Formats.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "base/Value.h"

#include <algorithm>

namespace Kwy::CrossPromo {

// The order in which texts are read and searched.
constexpr std::string_view LANGUAGES[] = {"Afrikaans",
                                          "Arabic",
                                          "Basque",
                                          "Belarusian",
                                          "Bulgarian",
                                          "Catalan",
                                          "Chinese",
                                          "Czech",
                                          "Danish",
                                          "Dutch",
                                          "English",
                                          "Estonian",
                                          "Faroese",
                                          "Finnish",
                                          "French",
                                          "German",
                                          "Greek",
                                          "Hebrew",
                                          "Hungarian",
                                          "Icelandic",
                                          "Indonesian",
                                          "Italian",
                                          "Japanese",
                                          "Korean",
                                          "Latvian",
                                          "Lithuanian",
                                          "Norwegian",
                                          "Polish",
                                          "Portuguese",
                                          "Romanian",
                                          "Russian",
                                          "SerboCroatian",
                                          "Slovak",
                                          "Slovenian",
                                          "Spanish",
                                          "Swedish",
                                          "Thai",
                                          "Turkish",
                                          "Ukrainian",
                                          "Vietnamese",
                                          "ChineseSimplified",
                                          "ChineseTraditional",
                                          "Unknown"};

std::string Promotion::GetPromoLocalizedText(std::string_view language) const {
    for (const std::string_view wished : {language, std::string_view("English")})
        for (const auto& [name, text] : LocalizedTexts)
            if (name == wished)
                return text;
    return LocalizedTexts.empty() ? "" : LocalizedTexts.front().second;
}

std::string Promotion::GetImageFileName() const {
    return "LarkvaneCrossPromoImage_" + std::to_string(Id) + ".png";
}
std::string Promotion::GetBubbleImageFileName() const {
    return "LarkvaneCrossPromoBubbleImage_" + std::to_string(Id) + ".png";
}

// A date with a time zone is an exact moment; one without is in the phone's local time.
static DateTime ReadDate(const std::string& text) {
    const DateTime date = ParseDate(text);
    const std::size_t time = text.find(':');
    const bool hasZone =
        time != std::string::npos && text.find_first_of("Z+-", time) != std::string::npos;
    return hasZone ? DeviceClock::ToLocal(date) : date;
}

static Promotion ReadPromotion(const Value& row) {
    const auto text = [&row](const char* key) { return row.At(key).ToText(); };
    const auto number = [&text](const char* key) { return ParseInt(text(key)); };
    Promotion one;
    one.Id = number("id");
    one.IsActive = number("active") == 1;
    one.StartDate = ReadDate(text("date_start"));
    one.EndDate = ReadDate(text("date_end"));
    one.SafetyBlockageEnabled = number("safety_blockage") == 1;
    one.ShouldPopupAppearOnLaunch = number("on_launch") == 1;
    one.OnLaunchCount = number("on_launch_count_total");
    one.ShouldPopupAppearAfterGameplay = number("after_gameplay") == 1;
    one.AfterGameplayHowOften = number("after_gameplay_how_often");
    one.AfterGameplayCountPerSession = number("after_gameplay_count_per_session");
    one.AfterGameplayCountTotal = number("after_gameplay_count_total");
    one.AndroidStoreId = text("android_bundle_id");
    one.ImageLink = text("image");
    one.BubbleImageLink = row["bubble_image"].IsNone() ? "" : text("bubble_image");
    if (!row["text_color"].IsNone())
        if (const auto parts = Split(text("text_color"), ';'); parts.size() >= 3)
            one.TextColor = {float(ParseInt(parts[0])), float(ParseInt(parts[1])),
                             float(ParseInt(parts[2])), 1};
    if (!row["text_anchors"].IsNone())
        if (const auto parts = Split(text("text_anchors"), ';'); parts.size() >= 4)
            for (std::size_t i = 0; i < 4; ++i)
                one.TextAnchors[i] = ParseFloat(parts[i]);
    for (const std::string_view language : LANGUAGES)
        if (const Value& words = row[language]; !words.IsNone())
            one.LocalizedTexts.emplace_back(language, words.ToText());
    return one;
}

std::optional<std::vector<Promotion>> ReadPromotions(std::string_view json) {
    std::vector<Promotion> promotions;
    try {
        const Value list = ParseJson(json);
        if (!list.IsList())
            return {};
        for (const Value& row : list.Items())
            if (row.IsObject())
                promotions.push_back(ReadPromotion(row));
            else
                Log::Warning("Promotions - a line is no promotion");
    } catch (const Error& error) {
        Log::Warning("Promotions - the list ends early: " + error.FullText());
        if (promotions.empty())
            return {};
    }
    return promotions;
}

} // namespace Kwy::CrossPromo
