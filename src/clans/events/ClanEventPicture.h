#pragma once // open to all folders

#include "engine/Names.h"

#include <string>

namespace Kwy {

struct ClanEventStaticData;
std::string ClanEventName(const ClanEventStaticData& event);

// An event's picture comes from a link in its table. The phone keeps it until the slot gets another
// picture. Before it is loaded, and without a link, the picture of the scene stays.
enum class ClanEventPictureSlot { HUB, TAB };
void ShowClanEventPicture(const Ref<Image>& image, const std::string& link,
                          ClanEventPictureSlot slot);

// Opens the popup for a race whose rewards the player has not claimed, when its turn has come.
void ShowWaitingClanEventResult();

} // namespace Kwy
