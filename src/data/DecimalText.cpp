#include "data/DecimalText.h"

#include "base/Numbers.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"

#include <algorithm>

namespace Kwy {

std::string DecimalText(std::string number) {
    const Language language = LocalizationManager::Instance().CurrentLanguage();
    if (language != Language::ENGLISH && language != Language::UNDEFINED)
        std::replace(number.begin(), number.end(), '.', ',');
    return number;
}

std::string DecimalText(double number, int decimals) {
    return DecimalText(FixedText(number, decimals));
}

std::string DistanceText(float kilometers, int decimals) {
    return DecimalText(Helpers::KilometersInMilesIfNecessary(kilometers), decimals) + " " +
           Localized("ID_DISTANCE_SUFFIX");
}

} // namespace Kwy
