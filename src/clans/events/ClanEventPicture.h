#pragma once // open to all folders

#include "engine/Names.h"

#include <string>

namespace Kwy {

struct ClanEventStaticData;
std::string ClanEventName(const ClanEventStaticData& event);

// The picture of an event comes from a link of its table, and stays on the phone until its place
// shows another one. Until it is there, and without a link, the scene's own stays.
enum class ClanEventPictureSlot { HUB, TAB };
void ShowClanEventPicture(const Ref<Image>& image, const std::string& link,
                          ClanEventPictureSlot slot);

// The result of a race for the clan that the player has not taken yet, when its turn has come.
void ShowWaitingClanEventResult();

} // namespace Kwy
