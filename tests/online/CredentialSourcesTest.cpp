#include "online/CredentialSources.h"

#include "HeadlessGame.h"

namespace Larkvane::Authentication {

TEST(CredentialSources, RecogniseThePhone) {
    ::Kwy::HeadlessGame game;
    const GuestCredentials first = DeviceEmailPasswordCredentialSource("kwy").Load(),
                           again = DeviceEmailPasswordCredentialSource("kwy").Load();
    EXPECT_TRUE(first->EmailAddress->ends_with("@devices.invalid"));
    EXPECT_EQ(first->EmailAddress, again->EmailAddress);
    EXPECT_EQ(first->Password, again->Password);
}

} // namespace Larkvane::Authentication
