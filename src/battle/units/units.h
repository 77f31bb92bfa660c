// One for each file of kinds.
#pragma once

void RegisterLineUnits_10_21();
void RegisterSpecialUnits_01_10();
void RegisterSpecialUnits_11_20();
void RegisterSpecialUnits_21_30();
void RegisterSpecialUnits_31_38();
void RegisterSpecialUnits_39_46();
