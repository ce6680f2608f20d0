#pragma once

namespace Kwy {

// Says when there is enough to ride again, as the career does.
void OpenNotEnoughStamina();

} // namespace Kwy
