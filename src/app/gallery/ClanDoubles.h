#pragma once

namespace Kwy {

// Made-up clans, so that their views can be tried without a backend: a thousand to find, and one
// that has talked a lot. Each answer takes a second. Whoever puts them in takes them
// out again.
void UseClanDoubles();

} // namespace Kwy
