#include "engine/Shelves.h"

#include <algorithm>

namespace Kwy {

namespace {

// Shelves of few different heights suit more rectangles.
constexpr int HEIGHT_STEP = 8;

// A shelf may be this much higher than what stands on it, or small things would fill large shelves.
bool Suits(int shelf, int height) {
    return height <= shelf && shelf <= height + height / 4 + HEIGHT_STEP;
}

} // namespace

Shelves::Shelves(int side) : side(side), shelves{{0, side, {{0, side, false}}}} {}

std::optional<Shelves::Spot> Shelves::Take(int width, int height) {
    for (Shelf& shelf : shelves)
        if (!shelf.IsEmpty() && Suits(shelf.height, height))
            if (const auto spot = TakeFrom(shelf, width))
                return spot;
    for (std::size_t i = 0; i < shelves.size(); ++i) {
        if (!shelves[i].IsEmpty() || shelves[i].height < height || width > side)
            continue;
        const int own =
            std::min((height + HEIGHT_STEP - 1) / HEIGHT_STEP * HEIGHT_STEP, shelves[i].height);
        const int rest = shelves[i].height - own;
        shelves[i].height = own;
        if (rest > 0)
            shelves.insert(shelves.begin() + long(i) + 1,
                           {shelves[i].y + own, rest, {{0, side, false}}});
        return TakeFrom(shelves[i], width);
    }
    return std::nullopt;
}

std::optional<Shelves::Spot> Shelves::TakeFrom(Shelf& shelf, int width) {
    for (std::size_t i = 0; i < shelf.pieces.size(); ++i) {
        const Piece piece = shelf.pieces[i];
        if (piece.taken || piece.width < width)
            continue;
        shelf.pieces[i] = {piece.x, width, true};
        if (piece.width > width)
            shelf.pieces.insert(shelf.pieces.begin() + long(i) + 1,
                                {piece.x + width, piece.width - width, false});
        return Spot{piece.x, shelf.y};
    }
    return std::nullopt;
}

void Shelves::GiveBack(Spot spot) {
    const auto shelf = std::find_if(shelves.begin(), shelves.end(),
                                    [spot](const Shelf& one) { return one.y == spot.y; });
    if (shelf == shelves.end())
        return;
    auto& pieces = shelf->pieces;
    for (std::size_t i = 0; i < pieces.size(); ++i)
        if (pieces[i].x == spot.x)
            pieces[i].taken = false;
    for (std::size_t i = 1; i < pieces.size();)
        if (!pieces[i - 1].taken && !pieces[i].taken) {
            pieces[i - 1].width += pieces[i].width;
            pieces.erase(pieces.begin() + long(i));
        } else {
            ++i;
        }
    for (std::size_t i = 1; i < shelves.size();)
        if (shelves[i - 1].IsEmpty() && shelves[i].IsEmpty()) {
            shelves[i - 1].height += shelves[i].height;
            shelves.erase(shelves.begin() + long(i));
        } else {
            ++i;
        }
}

bool Shelves::IsEmpty() const {
    return shelves.size() == 1 && shelves.front().IsEmpty();
}

} // namespace Kwy
