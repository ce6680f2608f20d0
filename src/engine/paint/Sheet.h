#pragma once

#include <optional>
#include <vector>

namespace Kwy {

// Finds room for many small rectangles on one large square. What is given back makes room for
// others.
class Sheet {
public:
    explicit Sheet(int side) : side(side), free{{0, 0, side, side}} {}

    struct Piece {
        int x = 0, y = 0, width = 0, height = 0; // from the upper left
        bool operator==(const Piece&) const = default;
    };
    std::optional<Piece> Take(int width, int height); // none when it is full
    void GiveBack(const Piece& piece);
    bool IsEmpty() const { return taken == 0; }

private:
    int side;
    int taken = 0;           // pieces
    std::vector<Piece> free; // which never overlap
};

} // namespace Kwy
