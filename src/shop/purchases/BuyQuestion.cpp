#include "shop/purchases/BuyQuestion.h"

#include "data/LocalizationManager.h"
#include "ui/GenericPopups.h"
#include "ui/ScreenManager.h"

namespace Kwy {

void AskToBuy(const std::string& goods, int cash, Callback<> buy) {
    const Ref<ScreenManager> screens = ScreenManager::Instance();
    const std::string question =
        Localized("ID_ARE_YOU_SURE_YOU_WANT_TO_BUY", {goods, std::to_string(cash)});
    screens->ConfirmModal()->Setup(Localized("ID_ARE_YOU_SURE"), question, Localized("ID_BUY"),
                                   Localized("ID_CANCEL_BTN"), screens->Bind([buy](bool confirmed) {
                                       if (confirmed)
                                           buy();
                                   }),
                                   {.showCloseButton = true, .showPersonImage = true});
}

} // namespace Kwy
