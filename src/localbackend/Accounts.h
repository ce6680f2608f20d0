#pragma once

namespace Kwy::LocalBackend {

struct Call;

// Finds out who calls: fills in the account and its profile. A Refusal without a live session.
void CheckSession(Call& call);

} // namespace Kwy::LocalBackend
