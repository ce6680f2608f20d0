#pragma once

#include <optional>
#include <vector>

namespace Kwy {

// Finds places for many small rectangles on one large square. They stand side by side on shelves,
// and what is given back makes room for others.
class Shelves {
public:
    explicit Shelves(int side);

    struct Spot {
        int x = 0, y = 0; // of the upper left corner
        bool operator==(const Spot&) const = default;
    };
    std::optional<Spot> Take(int width, int height); // none when it is full
    void GiveBack(Spot spot);
    bool IsEmpty() const;

private:
    struct Piece {
        int x, width;
        bool taken;
    };
    struct Shelf {
        int y, height;
        std::vector<Piece> pieces;
        bool IsEmpty() const { return pieces.size() == 1 && !pieces.front().taken; }
    };
    std::optional<Spot> TakeFrom(Shelf& shelf, int width);

    int side;
    std::vector<Shelf> shelves; // from top to bottom, without gaps
};

} // namespace Kwy
