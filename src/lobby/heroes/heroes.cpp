/*
 * Registers the hero popups, from the details of one hero to the list of skins, at start.
 */
#include "lobby/heroes/popup_hero_info.h"
#include "lobby/heroes/popup_new_hero.h"
#include "lobby/heroes/popup_new_hero_growth.h"
#include "lobby/heroes/popup_select_hero.h"
#include "lobby/heroes/popup_skins.h"

const AtStart heroPopups{[] {
    Types::Add<Popup_HeroInfo, Popup_NewHero, Popup_NewHeroGrowth, Popup_SelectHero, Popup_SkinInfo, Popup_SkinList>();
}};
