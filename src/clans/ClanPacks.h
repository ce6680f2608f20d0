#pragma once

#include "engine/Names.h"

#include <string>

namespace Kwy {

// Shows the picture of a pack that clans win. Tables name packs by text id.
void ShowPack(const Ref<Image>& image, const std::string& packNameId);
std::string PackName(const std::string& packNameId);

// Gives the pack once for this claim, and opens it when its turn has come.
void GiveClanPack(const std::string& packNameId, const std::string& claim,
                  const std::string& source);

} // namespace Kwy
