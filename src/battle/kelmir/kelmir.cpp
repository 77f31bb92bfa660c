#include "battle/battle.h"
#include "battle/kelmir/kelmir_infinity.h"
#include "battle/kelmir/map_kelmir.h"

void RegisterKelmir()
{
    Types::Add<Kelmir>("Kelmir");
    Types::Add<Map_Kelmir>("Map_Kelmir");
    Types::Add<Kelmir_Complexity>("Kelmir_Complexity");
    Types::Add<Kelmir_Infinity>("Kelmir_Infinity");
}
