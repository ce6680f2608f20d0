#include "engine/paint/Sheet.h"

#include <algorithm>

namespace Kwy {

namespace {

// Whether b continues a to the right or downwards, with a whole side in common; then a takes it in.
bool Join(Sheet::Piece& a, const Sheet::Piece& b) {
    if (a.y == b.y && a.height == b.height && a.x + a.width == b.x)
        a.width += b.width;
    else if (a.x == b.x && a.width == b.width && a.y + a.height == b.y)
        a.height += b.height;
    else
        return false;
    return true;
}

} // namespace

// The piece that it fills best in one direction is cut in three: its own corner, and two rests of
// which one stays as large as possible.
std::optional<Sheet::Piece> Sheet::Take(int width, int height) {
    int least = side + 1;
    std::size_t best = free.size();
    for (std::size_t i = 0; i < free.size(); ++i) {
        const int right = free[i].width - width, below = free[i].height - height;
        if (right >= 0 && below >= 0 && std::min(right, below) < least) {
            least = std::min(right, below);
            best = i;
        }
    }
    if (best == free.size())
        return std::nullopt;
    ++taken;
    const Piece from = free[best];
    free.erase(free.begin() + long(best));
    const int right = from.width - width, below = from.height - height;
    const bool isRightWhole = right > below;
    if (right > 0)
        free.push_back({from.x + width, from.y, right, isRightWhole ? from.height : height});
    if (below > 0)
        free.push_back({from.x, from.y + height, isRightWhole ? width : from.width, below});
    return Piece{from.x, from.y, width, height};
}

void Sheet::GiveBack(const Piece& piece) {
    if (--taken == 0) {
        free = {{0, 0, side, side}};
        return;
    }
    Piece joined = piece;
    for (std::size_t i = 0; i < free.size();) {
        Piece other = free[i];
        if (Join(joined, other) || (Join(other, joined) && (joined = other, true))) {
            free.erase(free.begin() + long(i));
            i = 0; // larger now, it may fit to others
        } else {
            ++i;
        }
    }
    free.push_back(joined);
}

} // namespace Kwy
