#include "Figure.h"

#include <fmt/format.h>

#include <cstdio>
#include <ctime>
#include <exception>

namespace Kwy {
namespace {

struct Figure {
    std::string_view name, unit;
    Measure measure;
    bool isLong;
};

std::vector<Figure>& Figures() {
    static std::vector<Figure> figures;
    return figures;
}

std::string_view word, measured;
std::vector<std::string> outOfRange;
std::vector<std::string_view> further;

} // namespace

std::string_view FigureWord() {
    return word;
}

std::string_view FigureArgument(std::size_t number) {
    return number < further.size() ? further[number] : std::string_view();
}

bool IsInRange(const std::string& name, double value, double least, double most) {
    const bool isFine = least <= value && value <= most;
    if (!isFine)
        outOfRange.push_back(fmt::format("{}: {} {:.3g} ({})", measured, name, value,
                                         most < 1e9 ? fmt::format("{:g} to {:g}", least, most)
                                                    : fmt::format("{:g} or more", least)));
    return isFine;
}

void FigureSheet::Hold(const std::string& name, double value, double least, double most) {
    const bool isFine = IsInRange(name, value, least, most);
    outOfRange += !isFine;
    if (prints)
        fmt::print("{:<64}{:>8.2f}  ({:g} to {:g}){}\n", name, value, least, most,
                   isFine ? "" : " !");
}

double CpuMilliseconds() {
    timespec time{};
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

bool AddFigure(std::string_view name, std::string_view unit, Measure measure, bool isLong) {
    Figures().push_back({name, unit, measure, isLong});
    return true;
}

} // namespace Kwy

// Prints the figures, or those with the word in their name.
int main(int count, char** arguments) {
    if (count > 1)
        Kwy::word = arguments[1];
    if (count > 2)
        Kwy::further.assign(arguments + 2, arguments + count);
    auto& figures = Kwy::Figures();
    std::sort(figures.begin(), figures.end(),
              [](const auto& a, const auto& b) { return a.name < b.name; });
    int found = 0;
    bool hasFailed = false;
    for (const auto& [name, unit, measure, isLong] : figures) {
        if (name.find(Kwy::word) == std::string_view::npos)
            continue;
        ++found;
        if (isLong && Kwy::word.empty()) {
            fmt::print("{}: only if asked for\n", name);
            continue;
        }
        Kwy::measured = name;
        try {
            const double value = measure();
            fmt::print("{}: {} {}\n", name,
                       value < 1000 ? fmt::format("{:.3g}", value) : fmt::format("{:.0f}", value),
                       unit);
        } catch (const std::exception& error) {
            fmt::print(stderr, "{}: {}\n", name, error.what());
            hasFailed = true;
        }
        std::fflush(stdout);
    }
    if (found == 0) {
        fmt::print(stderr, "no figure has \"{}\" in its name\n", Kwy::word);
        return 1;
    }
    if (!Kwy::outOfRange.empty())
        fmt::print("out of range: {}\n", fmt::join(Kwy::outOfRange, "; "));
    return hasFailed || !Kwy::outOfRange.empty();
}
