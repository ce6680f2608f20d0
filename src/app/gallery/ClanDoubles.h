#pragma once

namespace Kwy {

// Made-up clans, so that their views can be tried without a backend: a thousand to find, and one
// with a long chat. Most answers take a second. The caller puts the real ClanContext back
// afterwards.
void UseClanDoubles();

} // namespace Kwy
