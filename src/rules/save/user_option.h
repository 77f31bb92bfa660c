// The player's settings. One record lives on the device; a copy travels inside the save. What the device does with a
// change (store it, mark it as unsent) is up to its own kind of this record, which overrides Save.
#pragma once

#include "engine/json/record.h"
#include "rules/text/system_language.h"

#include <span>
#include <string>
#include <string_view>

enum class BattleSpeed : int32_t
{
    x1,
    x2,
    x3
};

struct UserOption
{
    virtual ~UserOption() = default;

    float bgm = 1; // volumes, 0 to 1
    float sfx = 1;
    bool dmgTxt = true; // damage numbers in battle
    bool hideMonHp = false;
    SystemLanguage lan = SystemLanguage::English;
    bool vibe = true;
    bool low = false; // low quality
    bool chat = true;
    bool heroSelf = true; // the player moves the hero
    bool autoKelmir = false;
    bool autoBuff = false;
    bool autoMerge = false;
    BattleSpeed speed{};
    std::vector<int> map; // stays empty; others expect it
    RECORD(bgm, sfx, dmgTxt, hideMonHp, lan, vibe, low, chat, heroSelf, autoKelmir, autoBuff, autoMerge, speed, map);

    void Check(); // a language without texts becomes English, values beyond their range its nearest
    virtual void Save() {}

    void SetBgm(float value) { Set(bgm, value); }
    void SetSfx(float value) { Set(sfx, value); }
    void SetLan(SystemLanguage value) { Set(lan, value); }
    void SetHeroSelf(bool value) { Set(heroSelf, value); }
    void SetAutoKelmir(bool value) { Set(autoKelmir, value); }
    void SetAutoBuff(bool value) { Set(autoBuff, value); }
    void SetAutoMerge(bool value) { Set(autoMerge, value); }
    void SetSpeed(BattleSpeed value) { Set(speed, value); }
    void OpenChat(bool value) { Set(chat, value); }
    bool ChangeDmgTxt() { return Set(dmgTxt, !dmgTxt); }
    bool ChangeMonHpTxt() { return Set(hideMonHp, !hideMonHp); }
    bool ChangeVibe() { return Set(vibe, !vibe); }
    bool ChangeLow() { return Set(low, !low); }
    bool ChangeChat() { return Set(chat, !chat); }

    static std::span<const SystemLanguage> Translated_Language();        // in the language picker's order
    static std::vector<SystemLanguage> AllCountryLanguages();            // a guild's choices
    static std::string_view LanguageName(SystemLanguage language);       // in that language; empty when unknown
    static std::string_view GetCountryResource(SystemLanguage language); // sprite of the flag

private:
    template <class T>
    T Set(T& member, T value)
    {
        member = value;
        Save();
        return value;
    }
};
