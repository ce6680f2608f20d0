#include "multiplayer/NotEnoughStamina.h"

#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "player/PlayerStateData.h"
#include "ui/GenericPopups.h"
#include "ui/ScreenManager.h"

namespace Kwy {

void OpenNotEnoughStamina() {
    const auto popup = ModalManager::Find<GenericInformationPopup>("GenericInformationPopupModal");
    if (!popup)
        return;
    Player::PlayerStateData& player = GameDataManager::Instance().PlayerStateData();
    popup->Setup(Localized("ID_NOT_STAMINA"),
                 Localized("ID_STAMINA_NEEDED") + "\n\n" + Localized("ID_RESTORE_IN") + " " +
                     player.GetTimeLeftForNextTourTicket(),
                 Localized("ID_CLOSE"), {});
}

} // namespace Kwy
