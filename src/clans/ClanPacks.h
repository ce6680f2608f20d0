#pragma once

#include "engine/Names.h"

#include <string>

namespace Kwy {

// The picture of a pack that clans win; tables know it by the id of its name.
void ShowPack(const Ref<Image>& image, const std::string& packNameId);
std::string PackName(const std::string& packNameId);

// Gives it, once for this claim, and opens it when its turn has come.
void GiveClanPack(const std::string& packNameId, const std::string& claim,
                  const std::string& source);

} // namespace Kwy
