#pragma once

#include "engine/Painter.h"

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

// What pictures are painted from: a drawing or pixels of its own. Several threads paint at once.
class PictureSource {
public:
    virtual ~PictureSource() = default;
    virtual Vector2 Size() const = 0;   // in units
    virtual bool IsDrawing() const = 0; // else it has pixels of its own, one for each unit
    // A part of it, measured in units from the lower left, in this many pixels.
    virtual Pixels Paint(const Rect& part, int width, int height) const = 0;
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

} // namespace Kwy
