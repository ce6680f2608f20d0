#pragma once

// The common names for headers of the game: what most components hold. Widgets are only declared.
#include "engine/Geometry.h"
#include "engine/Ref.h"
#include "engine/Task.h"
#include "engine/Template.h"

#include <string>
#include <vector>

namespace Kwy {

class Animator;   // engine/Motion.h
class App;        // engine/App.h
class Button;     // engine/Widgets.h
class Camera;     // engine/World.h
class Canvas;     // engine/Widgets.h
class Component;  // engine/Component.h
class Curve;      // engine/Motion.h
class Gradient;   // engine/Motion.h
class Grid;       // engine/Widgets.h
class Image;      // engine/Widgets.h
class InputField; // engine/Widgets.h
class Line;       // engine/Widgets.h
class Object;     // engine/Object.h
class Particles;  // engine/Widgets.h
class Rider;      // engine/World.h
class ScrollBar;  // engine/Widgets.h
class ScrollView; // engine/Widgets.h
class Slider;     // engine/Widgets.h
class Sprite;     // engine/World.h
class Text;       // engine/Widgets.h
class Toggle;     // engine/Widgets.h
class Value;      // base/Value.h
class Wiring;     // engine/Wiring.h

} // namespace Kwy
