#include "engine/Phone.h"

namespace Kwy {

std::shared_ptr<Phone> MakeLocalPhone() {
    return std::make_shared<SilentPhone>();
}

} // namespace Kwy
