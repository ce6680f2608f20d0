#include "ui/Finances.h"

#include <gtest/gtest.h>

namespace Kwy {

TEST(Finances, HaveNamesAndRates) {
    using FinancesTypesHelpers::GetNameLocalizationId;
    EXPECT_EQ(GetNameLocalizationId(FinancesTypes(150)), "ID_FINANCES_SPONSORS");
    EXPECT_EQ(GetNameLocalizationId(FinancesTypes(160)), "[error]");
    EXPECT_DOUBLE_EQ(CurrencyCalculator::MoneySpentInUSDollars(10, "eur"), 11.8);
    EXPECT_EQ(CurrencyCalculator::MoneySpentInUSDollars(10, "XYZ"), 0);
}

} // namespace Kwy
