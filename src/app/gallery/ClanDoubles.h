#pragma once

namespace Kwy {

// Made-up clans, so that their views can be tried without a backend: a thousand to find, and one
// that has talked a lot. Each answer takes a second. They hold until the game ends.
void UseClanDoubles();

} // namespace Kwy
