#include "engine/CurlHttp.h"
#include "engine/LocalDevice.h"
#include "engine/LocalServices.h"
#include "engine/LocalStores.h"
#include "engine/SdlSound.h"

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
