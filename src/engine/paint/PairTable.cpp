#include "engine/paint/PairTable.h"

#include <algorithm>
#include <bit>
#include <set>

namespace Kwy {

namespace {

constexpr std::uint32_t Tag(const char (&name)[5]) {
    return std::uint32_t(name[0]) << 24 | std::uint32_t(name[1]) << 16 |
           std::uint32_t(name[2]) << 8 | std::uint32_t(name[3]);
}

constexpr std::uint32_t PAIRS = 2, FAR_PAIRS = 9; // kinds of lookups; the second leads to others
constexpr std::uint32_t ADVANCE = 4;              // the bit of a value that says how far apart

} // namespace

std::uint32_t PairTable::At::U16(std::size_t at) const {
    return at + 1 < bytes.size()
               ? std::uint32_t(bytes[at] & 255) << 8 | std::uint32_t(bytes[at + 1] & 255)
               : 0;
}

PairTable::PairTable(std::string_view font) {
    const At file{font};
    At table{};
    for (std::uint32_t i = 0; i < file.U16(4); ++i)
        if (const At entry = file.Go(12 + i * 16); entry.U32(0) == Tag("GPOS"))
            table = file.Go(entry.U32(8));

    const At features = table.Go(table.U16(6));
    std::set<std::uint32_t> numbers; // each once, in order, whatever the script
    for (std::uint32_t i = 0; i < features.U16(0); ++i)
        if (features.U32(2 + i * 6) == Tag("kern")) {
            const At feature = features.Go(features.U16(6 + i * 6));
            for (std::uint32_t j = 0; j < feature.U16(2); ++j)
                numbers.insert(feature.U16(4 + j * 2));
        }

    const At list = table.Go(table.U16(8));
    for (const std::uint32_t number : numbers) {
        const At lookup = list.Go(list.U16(2 + number * 2));
        std::vector<At>& parts = lookups.emplace_back();
        for (std::uint32_t i = 0; i < lookup.U16(4); ++i) {
            const At part = lookup.Go(lookup.U16(6 + i * 2));
            if (lookup.U16(0) == PAIRS)
                parts.push_back(part);
            else if (lookup.U16(0) == FAR_PAIRS && part.U16(2) == PAIRS)
                parts.push_back(part.Go(part.U32(4)));
        }
    }
}

int PairTable::Find(std::uint32_t left, std::uint32_t right) const {
    int sum = 0;
    for (const auto& parts : lookups)
        for (const At part : parts)
            if (int distance = 0; FindIn(part, left, right, distance)) {
                sum += distance;
                break;
            }
    return sum;
}

// Either each pair is listed, or the letters are sorted into classes and these are paired.
bool PairTable::FindIn(At pairs, std::uint32_t left, std::uint32_t right, int& distance) {
    const int covered = FindCovered(pairs.Go(pairs.U16(2)), left);
    if (covered < 0)
        return false;
    const std::uint32_t first = pairs.U16(4), second = pairs.U16(6); // which values are there
    const std::size_t size = std::size_t(std::popcount(first) + std::popcount(second)) * 2;
    const std::size_t width = std::size_t(std::popcount(first & (ADVANCE - 1))) * 2;
    At value{};
    if (pairs.U16(0) == 1) {
        const At list = pairs.Go(pairs.U16(10 + std::size_t(covered) * 2));
        const int i = FindSorted(list.Go(2), list.U16(0), size + 2, right);
        if (i < 0 || list.U16(2 + std::size_t(i) * (size + 2)) != right)
            return false;
        value = list.Go(4 + std::size_t(i) * (size + 2));
    } else {
        const std::uint32_t row = ClassOf(pairs.Go(pairs.U16(8)), left);
        const std::uint32_t column = ClassOf(pairs.Go(pairs.U16(10)), right);
        value = pairs.Go(16 + (row * pairs.U16(14) + column) * size);
    }
    distance = first & ADVANCE ? value.Signed(width) : 0;
    return true;
}

// Lists are sorted by the glyph that stands first in each entry. Gives the last entry whose glyph
// is not above the wanted one, or -1.
int PairTable::FindSorted(At entries, std::uint32_t count, std::size_t size, std::uint32_t glyph) {
    std::uint32_t begin = 0, end = count;
    while (begin < end) {
        const std::uint32_t middle = (begin + end) / 2;
        if (entries.U16(middle * size) <= glyph)
            begin = middle + 1;
        else
            end = middle;
    }
    return int(begin) - 1;
}

int PairTable::FindCovered(At coverage, std::uint32_t glyph) {
    const bool isList = coverage.U16(0) == 1; // else ranges
    const At entries = coverage.Go(4);
    const int i = FindSorted(entries, coverage.U16(2), isList ? 2 : 6, glyph);
    if (i < 0)
        return -1;
    if (isList)
        return entries.U16(std::size_t(i) * 2) == glyph ? i : -1;
    const At range = entries.Go(std::size_t(i) * 6);
    return glyph <= range.U16(2) ? int(range.U16(4) + glyph - range.U16(0)) : -1;
}

std::uint32_t PairTable::ClassOf(At classes, std::uint32_t glyph) {
    if (classes.U16(0) == 1) {
        const std::uint32_t first = classes.U16(2);
        return glyph >= first && glyph < first + classes.U16(4)
                   ? classes.U16(6 + std::size_t(glyph - first) * 2)
                   : 0;
    }
    const int i = FindSorted(classes.Go(4), classes.U16(2), 6, glyph);
    const At range = classes.Go(4 + std::size_t(std::max(0, i)) * 6);
    return i >= 0 && glyph <= range.U16(2) ? range.U16(4) : 0;
}

} // namespace Kwy
