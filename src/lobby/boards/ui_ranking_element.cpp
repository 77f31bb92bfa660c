/*
 * Draws one row of a leaderboard in either of two ways: SetUi takes a full RankData,
 * SetLeaderboardUi only a name and a score. Both set or hide the same parts, so a row can be
 * filled again by either. rankData is held only after SetUi and decides whether OnClick_Info opens
 * a profile, while uid is kept by both for OnClick_Element to copy.
 */
#include "lobby/boards/ui_ranking_element.h"

#include "core/assets/atlas_loader.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "engine/device/clipboard.h"
#include "engine/templates/type_builder.h"
#include "lobby/boards/popup_rank_profile.h"
#include "rules/heroes/hero_helper.h"
#include "rules/maps/mode_rules.h"
#include "rules/maps/rank_record.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

const AtStart uiRankingElement{[] { Types::Add<UiRankingElement>(); }};

namespace {

void ShowFlag(Image& flag, SystemLanguage language)
{
    // An unknown language hides the flag, so whatever sprite it gets then isn't seen.
    flag.object->SetActive(language != SystemLanguage::Unknown);
    flag.sprite = AtlasLoader::GetCountryResource(language);
}

} // namespace

void UiRankingElement::Describe(TypeBuilder<UiRankingElement>& type)
{
    FIELDS(type, tRank, tNick, tLv, tScore, hero, flag, oHoching, tNick_other);
    OPERATIONS(type, OnClick_Info, OnClick_Element);
}

std::string UiRankingElement::GetRankRecord(const RankData& data)
{
    // The mode decides how a record reads. For two kinds RankRecord splits one stored value into a
    // pair, stage and wave or room and seconds. The default groups the digits, as in 1,234,567.
    switch (ModeRules::Of(data.t).record) {
    case ModeRules::Record::Stage: {
        const RankRecord::Normal record = RankRecord::Normal_FromRecord(data.r);
        return Format(Lan::Get("Rank_Normal"), record.stage, record.wave);
    }
    case ModeRules::Record::RoomAndSeconds: {
        const RankRecord::Infinity record = RankRecord::Infinity_FromRecord(data.r);
        return Format(Lan::Get("Str_Rank_Infinity_Record"), record.room, record.seconds);
    }
    case ModeRules::Record::Rooms:
        return Format(Lan::Get("Str_Rank_Multi_Record"), data.r, data.n_2);
    default:
        return Format("{0:N0}", data.r);
    }
}

void UiRankingElement::SetUi(int rank, const RankData& data, const std::string& userId)
{
    // Keeps a copy, since the profile is opened from it later, when the player taps.
    rankData = data;
    uid = userId;
    tRank->text = rank < 1 ? std::string(1, '-') : std::to_string(rank);
    tNick->text = data.n;
    tLv->text = Format(Lan::Get("Str_Lv"), data.l);
    tScore->text = GetRankRecord(data);
    hero->object->SetActive(true);
    hero->sprite = AtlasLoader::GetSprite(HeroHelper::GetHeroLobbyIcon(data.h, 0));
    ShowFlag(*flag, data.la);
    oHoching->SetActive(data.ho);
    // Only modes that count rooms show the companion's line. If there is no name for it, the line
    // says so in words.
    tNick_other->object->SetActive(ModeRules::Of(data.t).record == ModeRules::Record::Rooms);
    tNick_other->text = data.n_2.empty() ? Lan::Get("Str_NoCompanion") : Format(Lan::Get("Str_Colleague"), data.n_2);
}

void UiRankingElement::SetLeaderboardUi(int rank, const std::string& nickname, int64_t score, const std::string& userId)
{
    // Without this, a row filled by SetUi before would still open the profile of its former
    // player.
    rankData.reset();
    uid = userId;
    tRank->text = std::to_string(rank);
    tNick->text = nickname.empty() ? std::string(1, '-') : nickname;
    tLv->text.clear();
    tScore->text = Format("{0:N0}", score);
    hero->object->SetActive(false);
    flag->object->SetActive(false);
    oHoching->SetActive(false);
    tNick_other->object->SetActive(false);
}

void UiRankingElement::OnClick_Info()
{
    if (!rankData)
        return;
    PopUpManager::ShowPopUp<Popup_RankProfile>()->SetUi(*rankData);
}

void UiRankingElement::OnClick_Element()
{
    Clipboard::Set(uid);
    Toast("Str_CopyExplain");
}
