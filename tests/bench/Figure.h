#pragma once

#include <algorithm>
#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

// What `./bench` prints, a line each. Any source beside this one may add some:
//
//     FIGURE("bundle opened", "ms") {
//         const double begin = MeasuredSeconds();
//         ...
//         return (MeasuredSeconds() - begin) * 1000;
//     }
//
// A LONG_FIGURE is measured only if a word asks for it. All others together take a few minutes.
using Measure = double (*)();
bool AddFigure(std::string_view name, std::string_view unit, Measure measure, bool isLong);

// The first word after `./bench`, which picks figures by their name; empty when all are printed. A
// figure that was asked for may print more than its line.
std::string_view FigureWord();
// The words after that one, for figures that take some; empty if there is none.
std::string_view FigureArgument(std::size_t number = 0);

// Whether a value is in its range. `./bench` ends with the names of those that are not, and then
// fails.
bool IsInRange(const std::string& name, double value, double least, double most);

// Compares values with their ranges, and can print them, a line each.
class FigureSheet {
public:
    explicit FigureSheet(bool prints) : prints(prints) {}
    void Hold(const std::string& name, double value, double least, double most);
    int outOfRange = 0;

private:
    const bool prints;
};

double CpuMilliseconds(); // of all threads of this process, for differences

inline double Median(std::vector<double> values) {
    const auto middle = values.begin() + std::ptrdiff_t(values.size() / 2);
    std::nth_element(values.begin(), middle, values.end());
    return *middle;
}

#define FIGURE(name, unit) FIGURE_AT(name, unit, false, __COUNTER__)
#define LONG_FIGURE(name, unit) FIGURE_AT(name, unit, true, __COUNTER__)
#define FIGURE_AT(name, unit, isLong, number) FIGURE_IN(name, unit, isLong, number)
#define FIGURE_IN(name, unit, isLong, number)                                                      \
    static double Figure##number();                                                                \
    static const bool figure##number = ::Kwy::AddFigure(name, unit, Figure##number, isLong);       \
    static double Figure##number()

} // namespace Kwy
