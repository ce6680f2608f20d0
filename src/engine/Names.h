#pragma once

// The common names for headers of the game: what most components hold, widgets only declared.
#include "engine/Geometry.h"
#include "engine/Ref.h"
#include "engine/Task.h"
#include "engine/Template.h"

#include <string>
#include <vector>

namespace Kwy {

class Animator;
class App;
class Button;
class Camera;
class Canvas;
class Component;
class Curve;
class Gradient;
class Grid;
class Image;
class InputField;
class Line;
class Object;
class Particles;
class Rider;
class ScrollBar;
class ScrollView;
class Slider;
class Sprite;
class Text;
class Toggle;
class Value;
class Wiring;

} // namespace Kwy
