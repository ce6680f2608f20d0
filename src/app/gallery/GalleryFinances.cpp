#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "ui/AbstractScreen.h"
#include "ui/Finances.h"
#include "ui/PopupFadingAnimation.h"

#include <fmt/format.h>

namespace Kwy {
namespace {

// A table of a team's earnings and expenses, and a message that disappears by itself.
class GalleryFinances : public AbstractScreen {
protected:
    void Wire(Wiring& w) override {
        AbstractScreen::Wire(w);
        WIRE(rows, message, earned, spent);
        w.Action("Tell", &GalleryFinances::Tell);
    }

    void OnStart() override {
        using enum FinancesTypes;
        constexpr FinancesTypes ALL[] = {INCOME_CAREER,    INCOME_EVENTS,    INCOME_ONE_ON_ONE,
                                         INCOME_SPONSORS,  INCOME_TRANSFERS, INCOME_OTHER,
                                         EXPENSES_UPGRADES};
        int today = 40;
        for (std::size_t i = 0; i < rows.size() && i < std::size(ALL); ++i, today += 35) {
            const bool isExpense = ALL[i] >= EXPENSES_INVESTMENTS;
            const char* sign = isExpense ? "-" : "+";
            const Color color = isExpense ? spent : earned;
            rows[i]->Setup(Localized(FinancesTypesHelpers::GetNameLocalizationId(ALL[i])),
                           fmt::format("{}{}", sign, today), fmt::format("{}{}", sign, today / 20),
                           fmt::format("{}{}", sign, today * 42), fmt::format("{}{}", sign, today));
            rows[i]->SetColors(color, color, color, color);
        }
    }

private:
    void Tell() { message->Show("A sponsor has paid."); }

    std::vector<Ref<FinanceListElement>> rows;
    Ref<Larkvane::UI::PopupFadingAnimation> message;
    Color earned, spent;
};
REGISTER_COMPONENT(GalleryFinances);

} // namespace
} // namespace Kwy
