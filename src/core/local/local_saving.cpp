/*
 * Keeps four records in Preferences, each behind a Slot that loads it on demand and knows its
 * keys. Callers change a record in place through the reference they got, then call its Save, which
 * comes back here to write the text. Options and equipment also carry a dirty mark: saving sets
 * it, and taking the service's copy or confirming an identical sent copy clears it. Slot
 * operations that depend on the player call Get first, because Get is what switches the slot to
 * the player now signed in.
 */
#include "core/local/local_saving.h"

#include "core/account/account.h"
#include "core/events/event_manager.h"
#include "core/local/global.h"
#include "engine/device/device.h"
#include "engine/device/log.h"
#include "engine/json/json.h"
#include "engine/storage/preferences.h"
#include "rules/save/server_data.h"

#include <algorithm>

namespace {

// Adds storage to the plain options, so that a Save through a UserOption reference marks them as
// unsent and reorders the fonts.
struct DeviceOption final : UserOption
{
    DeviceOption();
    void Save() override;
};
struct DeviceEquipped final : UserEquipped
{
    void Save() override;
};

// One record and where it is stored. It is read anew when another player has signed in, and what is saved goes to the
// player for whom it was read.
template <class T>
class Slot
{
public:
    explicit Slot(std::string newName, bool ofDevice = false) : name(std::move(newName)), isOfDevice(ofDevice) {}

    T& Get()
    {
        // The player is noted before Load because Key is built from it. Assigning to a filled
        // optional reuses its object, which keeps earlier references valid.
        if (!isCurrent || (!isOfDevice && player != Orvane::UserId())) {
            player = Orvane::UserId();
            isCurrent = true;
            record = Load();
        }
        return *record;
    }
    // Only the flag changes: the old record stays readable until the next Get replaces its
    // contents.
    void Forget() { isCurrent = false; }

    // Doesn't call Get, so a late save still lands under the key of the player for whom the record
    // was read.
    void Store(const T& changed) { Preferences::Set(Key(), SimpleJson::Write(changed)); }

    // For records whose copies go to the service.
    void StoreUnsent(const T& changed)
    {
        Store(changed);
        Preferences::Set(DirtyKey(), 1);
        Preferences::FlushSoon();
    }
    bool IsDirty()
    {
        // Without this the key could still be that of the previous player.
        Get();
        return Preferences::GetInt(DirtyKey()) == 1;
    }
    template <class Copy>
    void Overwrite(const Copy& received)
    {
        Get();
        Preferences::Set(Key(), SimpleJson::Write(received));
        Preferences::Set(DirtyKey(), 0);
        Preferences::FlushSoon();
        // Reading the text back runs Check on it and turns the received base type into the slot's
        // own type.
        record = Load();
    }
    template <class Copy>
    bool NoteReceived(const Copy& received) // true when the last one was another
    {
        Get();
        const std::string key = Key() + "_Received", text = SimpleJson::Write(received);
        const std::optional<Copy> last = SimpleJson::Parse<Copy>(Preferences::GetText(key));
        Preferences::Set(key, text);
        Preferences::FlushSoon();
        // The first copy ever received has nothing to differ from, so it gives false.
        return last && SimpleJson::Write(*last) != text; // written anew, as it may lack members of this version
    }
    template <class Copy>
    void ClearDirty(const Copy& sent)
    {
        // Compares whole texts: if the language was changed after the copy went out, the texts
        // differ and the mark stays for the next sending.
        if (SimpleJson::Write(sent) != SimpleJson::Write(Get()))
            return;
        Preferences::Set(DirtyKey(), 0);
        Preferences::FlushSoon();
    }

private:
    // For player "7" the equipment is under "7_UserEquipped" and its mark under
    // "7_UserEquipped_Dirty"; the options are under plain "UserOption".
    std::string Key() const { return isOfDevice ? name : player + "_" + name; }
    std::string DirtyKey() const { return Key() + "_Dirty"; }

    T Load() const
    {
        // A missing record is no fault: it starts from defaults without a backup.
        if (!Preferences::Has(Key()))
            return {};
        // Stands when reading ends without Done and gives no reason of its own.
        std::string fault = "There is no record in it.";
        try {
            T stored;
            if (SimpleJson::Read(Preferences::GetText(Key()), stored, &fault) == JsonRead::Done) {
                stored.Check();
                return stored;
            }
        } catch (const std::exception& failure) {
            fault = failure.what();
        }
        SetAside(fault);
        return {};
    }

    void SetAside(const std::string& fault) const
    {
        const std::string backup = Key() + "_CorruptBackup_" + DateTime::UtcNow().ToText("yyyyMMddHHmmss");
        // The text has to be copied before its key is deleted.
        Preferences::Set(backup, Preferences::GetText(Key()));
        Preferences::Delete(Key());
        Preferences::Delete(DirtyKey()); // the next save brings the service's copy
        Preferences::Flush();
        Log::Warning("LocalSaving {} load failed. Backed up to '{}'. {}", name, backup, fault);
    }

    std::string name;
    bool isOfDevice;
    bool isCurrent = false;
    std::string player;
    std::optional<T> record; // keeps its place, as callers hold references
};

// The slots hold no record until the first Get, so constructing them reads nothing from
// Preferences.
Slot<DeviceOption> option("UserOption", true);
Slot<DeviceEquipped> equipped("UserEquipped");
Slot<UserEtc> etc("UserEtc");
Slot<BrandNew> brandNew("BrandNew");

DeviceOption::DeviceOption()
{
    lan = static_cast<SystemLanguage>(Preferences::GetInt("Lan", Device::LanguageNumber())); // "Lan": earlier versions
    UserOption::Check();
}

void DeviceOption::Save()
{
    option.StoreUnsent(*this);
    Global::ApplyCJKFontFallbackOrder();
}

void DeviceEquipped::Save()
{
    equipped.StoreUnsent(*this);
    EventManager::Invoke_Event(UEventType::InventoryChanged);
}

} // namespace

UserOption& LocalSaving::GetOption()
{
    return option.Get();
}

UserEquipped& LocalSaving::GetEquipped()
{
    return equipped.Get();
}

UserEtc& LocalSaving::GetEtc()
{
    return etc.Get();
}

BrandNew& LocalSaving::GetBrandNew()
{
    return brandNew.Get();
}

void LocalSaving::SetNull()
{
    option.Forget();
    equipped.Forget();
    etc.Forget();
    brandNew.Forget();
}

void LocalSaving::OverwriteFromServer(const UserOption& received)
{
    // Replaces the options without looking at the dirty mark; the caller can ask IsOptionDirty
    // before.
    option.Overwrite(received);
    Global::ApplyCJKFontFallbackOrder();
}

void LocalSaving::OverwriteEquippedFromServer(const UserEquipped& received, bool isSignIn)
{
    // Noted even when the device's record stays, so that the next copy is compared with this one.
    // Unsent equipment gives way only at a sign-in whose copy differs from the last one received.
    const bool isNews = equipped.NoteReceived(received);
    if (!equipped.IsDirty() || (isSignIn && isNews))
        equipped.Overwrite(received);
}

void LocalSaving::SanitizeEquippedForServerData(const ServerData& data)
{
    if (!GetEquipped().SanitizeForServerData(data))
        return;
    Log::Warning("[LocalSaving] Sanitized UserEquipped against server data.");
    // The virtual Save marks the corrected equipment as unsent and announces InventoryChanged.
    GetEquipped().Save();
}

bool LocalSaving::IsOptionDirty()
{
    return option.IsDirty();
}

bool LocalSaving::IsEquippedDirty()
{
    return equipped.IsDirty();
}

void LocalSaving::ClearDirty(const UserOption& sent)
{
    option.ClearDirty(sent);
}

void LocalSaving::ClearDirty(const UserEquipped& sent)
{
    equipped.ClearDirty(sent);
}

void LocalSaving::Store(const UserEtc& changed)
{
    etc.Store(changed);
    Preferences::FlushSoon();
}

void LocalSaving::Store(const BrandNew& changed)
{
    brandNew.Store(changed);
    Preferences::FlushSoon();
}
