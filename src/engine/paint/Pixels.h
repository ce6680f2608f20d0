#pragma once

#include "engine/Painter.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

// Rows from the top, four bytes each: red, green, blue and opacity.
struct Pixels {
    int width = 0, height = 0;
    std::vector<std::uint32_t> rgba;
};

// A part of a picture's pixels, to be filled.
struct PixelArea {
    std::uint32_t* first; // its upper left one
    int width, height;
    int rowLength; // from one row to the next
    std::uint32_t* Row(int y) const { return first + std::ptrdiff_t(y) * rowLength; }
};

// What pictures are painted from: a drawing or pixels of its own. Several threads paint at once.
class PictureSource {
public:
    virtual ~PictureSource() = default;
    virtual Vector2 Size() const = 0;   // in units
    virtual bool IsDrawing() const = 0; // else it has pixels of its own, one for each unit
    // Fills the pixels with a part of it, measured in units from the lower left.
    virtual void Paint(const Rect& part, const PixelArea& into) const = 0;
};

// The pictures that there are: a part, mostly the whole, of a source.
class PaintedPicture final : public Picture {
public:
    PaintedPicture(std::string pictureName, std::shared_ptr<const PictureSource> source,
                   const Rect& part, const Kwy::Borders& borders)
        : source(std::move(source)), part(part), isDrawing(this->source->IsDrawing()),
          borders(borders) {
        name = std::move(pictureName);
    }

    Vector2 Size() const override { return part.Size(); }
    Kwy::Borders Borders() const override { return borders; }

    const std::shared_ptr<const PictureSource> source;
    const Rect part;
    const bool isDrawing;

    // What the painter has made of it; goes with the picture.
    struct Painted {
        virtual ~Painted() = default;
    };
    mutable std::unique_ptr<Painted> painted;

private:
    const Kwy::Borders borders;
};

// For tests, which look at a picture's pixels instead of showing it.
Pixels PaintPicture(const Picture& picture, int width, int height);

} // namespace Kwy
