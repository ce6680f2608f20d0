#pragma once

#include "base/Dates.h"
#include "engine/Component.h"
#include "engine/Names.h"
#include "engine/Painter.h"

#include <string>
#include <string_view>

namespace Kwy {

// Where a team's money comes from and goes to.
enum class FinancesTypes {
    INCOME_CAREER = 100,
    INCOME_EVENTS = 111,
    INCOME_ONE_ON_ONE = 112,
    INCOME_SPONSORS = 150,
    INCOME_TRANSFERS = 171,
    INCOME_OTHER = 199,
    EXPENSES_INVESTMENTS = 200,
    EXPENSES_UPGRADES = 202,
    EXPENSES_OTHER = 299
};
namespace FinancesTypesHelpers {
std::string GetNameLocalizationId(FinancesTypes financeTypes);
}

namespace CurrencyCalculator {
double MoneySpentInUSDollars(double amount, std::string_view currencyCode); // 0 for unknown ones
}

// One row of the table of finances: two amounts of today, two of all time.
class FinanceListElement : public Component {
public:
    void Setup(const std::string& nameValue, const std::string& tValue1, const std::string& tValue2,
               const std::string& aValue1, const std::string& aValue2);
    void SetColors(Color tValue1, Color tValue2, Color aValue1, Color aValue2);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> name, value1Today, value2Today, value1AllTime, value2AllTime;
};

struct TupleDateWithBool {
    DateTime Date;
    bool Bool = false;
};
struct SpriteWithData {
    PicturePtr Sprite;
    Kwy::Color Color;
};

} // namespace Kwy
