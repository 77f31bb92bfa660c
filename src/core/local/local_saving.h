// The records that this device keeps: the options (one for all its players), and for each player his equipment presets,
// marks of new goods, and what the shop and the arena remember. Each is read when first asked for and stored
// again by its own operations. A text that cannot be read is set aside under a key of its own, and that record alone
// starts anew.
//
// Options and equipment also travel: a copy goes out with each battle start and comes back inside every save. While the
// device has changes that the service has not seen, its own record stays; but at a sign-in equipment that the player
// chose on another device meanwhile takes its place.
//
// References stay valid and always show the present record; presets and lists inside it may move.
#pragma once

#include "core/local/brand_new.h"
#include "core/local/user_etc.h"
#include "rules/save/user_equipped.h"
#include "rules/save/user_option.h"

struct ServerData;

class LocalSaving
{
public:
    static UserOption& GetOption();
    static UserEquipped& GetEquipped();
    static UserEtc& GetEtc();
    static BrandNew& GetBrandNew();
    static void SetNull(); // the account changes: everything is read anew

    // Take what came with a save. Options only when they have no unsent changes.
    static void OverwriteFromServer(const UserOption& option);
    static void OverwriteEquippedFromServer(const UserEquipped& equipped, bool isSignIn);
    // Takes out of the equipment what that save doesn't own.
    static void SanitizeEquippedForServerData(const ServerData& data);

    static bool IsOptionDirty(); // has unsent changes
    static bool IsEquippedDirty();
    // The service has taken this copy. What was changed meanwhile is still unsent.
    static void ClearDirty(const UserOption& sent);
    static void ClearDirty(const UserEquipped& sent);

private:
    friend struct UserEtc;
    friend struct BrandNew;
    static void Store(const UserEtc& etc);
    static void Store(const BrandNew& marks);
};
