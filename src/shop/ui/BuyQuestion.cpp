#include "shop/ui/BuyQuestion.h"

#include "base/Texts.h"
#include "data/LocalizationManager.h"
#include "ui/GenericPopups.h"
#include "ui/ScreenManager.h"

namespace Kwy {

void AskToBuy(const std::string& goods, int cash, Callback<> buy) {
    const Ref<ScreenManager> screens = ScreenManager::Instance();
    const std::string question =
        ReplaceAll(Localized("ID_ARE_YOU_SURE_YOU_WANT_TO_BUY"), "{2}", std::to_string(cash));
    screens->ConfirmModal()->Setup(Localized("ID_ARE_YOU_SURE"), ReplaceAll(question, "{1}", goods),
                                   Localized("ID_BUY"), Localized("ID_CANCEL_BTN"),
                                   screens->Bind([buy](bool confirmed) {
                                       if (confirmed)
                                           buy();
                                   }),
                                   true, true, false, true);
}

} // namespace Kwy
