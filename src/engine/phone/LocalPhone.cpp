#include "engine/phone/CurlHttp.h"
#include "engine/phone/LocalDevice.h"
#include "engine/phone/LocalServices.h"
#include "engine/phone/LocalStores.h"
#include "engine/phone/SdlSound.h"

namespace Kwy {

std::shared_ptr<Phone> MakeLocalPhone(Window* window) {
    auto phone = std::make_shared<Phone>();
    AddLocalStores(*phone);
    AddLocalServices(*phone);
    phone->device = MakeLocalDevice(window);
    phone->http = MakeCurlHttp();
    phone->sound = MakeSdlSound();
    return phone;
}

} // namespace Kwy
