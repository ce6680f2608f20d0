#include "ui/Finances.h"

#include "base/Texts.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"

namespace Kwy {

REGISTER_COMPONENT(FinanceListElement);

std::string FinancesTypesHelpers::GetNameLocalizationId(FinancesTypes financeTypes) {
    switch (financeTypes) {
    case FinancesTypes::INCOME_CAREER:
        return "ID_FINANCES_CAREER_COMPETITIONS";
    case FinancesTypes::INCOME_EVENTS:
        return "ID_FINANCES_EVENTS";
    case FinancesTypes::INCOME_ONE_ON_ONE:
        return "ID_FINANCES_ONE_ON_ONE";
    case FinancesTypes::INCOME_SPONSORS:
        return "ID_FINANCES_SPONSORS";
    case FinancesTypes::INCOME_TRANSFERS:
    case FinancesTypes::EXPENSES_INVESTMENTS:
        return "ID_FINANCES_TRANSFERS";
    case FinancesTypes::EXPENSES_UPGRADES:
        return "ID_FINANCES_UPGRADES";
    case FinancesTypes::INCOME_OTHER:
    case FinancesTypes::EXPENSES_OTHER:
        return "ID_FINANCES_OTHER";
    }
    return "[error]";
}

double CurrencyCalculator::MoneySpentInUSDollars(double amount, std::string_view currencyCode) {
    constexpr std::pair<std::string_view, double> RATES[] = {
        {"EUR", 1.18}, {"GBP", 1.33}, {"USD", 1},    {"USN", 1},       {"CHF", 1.02}, {"PLN", 0.28},
        {"NOK", 0.12}, {"DKK", 0.16}, {"AUD", 0.76}, {"COP", 0.00033}, {"CZK", 0.04}};
    const std::string code = UpperCase(currencyCode);
    for (const auto& [currency, rate] : RATES)
        if (code == currency)
            return amount * rate;
    return 0;
}

void FinanceListElement::Wire(Wiring& w) {
    WIRE(name, value1Today, value2Today, value1AllTime, value2AllTime);
}

void FinanceListElement::Setup(const std::string& nameValue, const std::string& tValue1,
                               const std::string& tValue2, const std::string& aValue1,
                               const std::string& aValue2) {
    name->text = nameValue;
    value1Today->text = tValue1;
    value2Today->text = tValue2;
    value1AllTime->text = aValue1;
    value2AllTime->text = aValue2;
}

void FinanceListElement::SetColors(Color tValue1, Color tValue2, Color aValue1, Color aValue2) {
    value1Today->color = tValue1;
    value2Today->color = tValue2;
    value1AllTime->color = aValue1;
    value2AllTime->color = aValue2;
}

} // namespace Kwy
