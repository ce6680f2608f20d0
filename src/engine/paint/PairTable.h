#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace Kwy {

// The part of an OpenType font that says how much closer certain letters stand side by side: "AV",
// "To". It is read in place, pair by pair.
class PairTable {
public:
    PairTable() = default;
    explicit PairTable(std::string_view font); // the whole file, which must outlive this

    int Find(std::uint32_t left, std::uint32_t right) const; // in units of the font, mostly below 0

private:
    // A place in the table from which fields are counted. Past the end everything reads 0.
    struct At {
        std::string_view bytes;
        std::uint32_t U16(std::size_t at) const;
        std::uint32_t U32(std::size_t at) const { return U16(at) << 16 | U16(at + 2); }
        int Signed(std::size_t at) const { return std::int16_t(U16(at)); }
        At Go(std::size_t by) const {
            return {bytes.substr(by < bytes.size() ? by : bytes.size())};
        }
    };
    static int FindSorted(At entries, std::uint32_t count, std::size_t size, std::uint32_t glyph);
    static int FindCovered(At coverage, std::uint32_t glyph); // -1: not covered
    static std::uint32_t ClassOf(At classes, std::uint32_t glyph);
    static bool FindIn(At pairs, std::uint32_t left, std::uint32_t right, int& distance);

    std::vector<std::vector<At>> lookups; // of each the first part that knows the pair counts
};

} // namespace Kwy
