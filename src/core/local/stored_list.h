// StoredList: records that wait on the device until a service has taken them. What Save wrote is on the disk when it
// returns: not even a power cut loses it. A text that cannot be read is set aside and the list starts anew.
#pragma once

#include "engine/device/log.h"
#include "engine/json/json.h"
#include "engine/storage/preferences.h"

template <class T>
class StoredList
{
public:
    explicit StoredList(std::string newKey) : key(std::move(newKey)) {}

    std::vector<T> Load() const
    {
        std::vector<T> list;
        std::string fault;
        const std::string text = Preferences::GetText(key);
        if (SimpleJson::Read(text, list, &fault) == JsonRead::Failed) {
            Log::Error("{} cannot be read and is set aside: {}", key, fault);
            Preferences::Set(fmt::format("{}_CorruptBackup", key), text);
            Preferences::Delete(key);
            Preferences::FlushSoon();
        }
        return list;
    }

    void Save(const std::vector<T>& list) const
    {
        Put(list);
        Preferences::FlushToDisk();
    }
    // Without a wait for the disk: only a power cut may lose it.
    void SaveQuickly(const std::vector<T>& list) const
    {
        Put(list);
        Preferences::Flush();
    }

    template <class Which>
    void Remove(const Which& which) const // those for which it is true
    {
        std::vector<T> list = Load();
        if (std::erase_if(list, which) > 0)
            Save(list);
    }

private:
    void Put(const std::vector<T>& list) const
    {
        if (list.empty())
            Preferences::Delete(key);
        else
            Preferences::Set(key, SimpleJson::Write(list));
    }

    std::string key;
};
