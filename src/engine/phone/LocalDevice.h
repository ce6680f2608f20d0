#pragma once

#include "engine/Phone.h"

namespace Kwy {

class Window;

std::shared_ptr<Device> MakeLocalDevice(Window* window);

// "German" for "de_DE.UTF-8", by the names that phones report; "English" for anything unknown.
std::string LanguageOfLocale(std::string_view locale);
std::string RegionOfLocale(std::string_view locale); // "DE", or ""

} // namespace Kwy
