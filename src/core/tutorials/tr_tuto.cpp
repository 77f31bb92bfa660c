/*
 * Keeps a map from each tutorial type to the object created last with it; a later one replaces the
 * earlier.
 */
#include "core/tutorials/tr_tuto.h"

#include "engine/lists.h"
#include "engine/templates/type_builder.h"

const AtStart trTuto{[] { Types::Add<TrTuto>(); }};

namespace {

std::map<TutoType, Ref<Object>> trs;

} // namespace

void TrTuto::Describe(TypeBuilder<TrTuto>& type)
{
    FIELDS(type, tutoType);
}

Object* TrTuto::TryGetTr(TutoType t)
{
    const auto* found = FindValue(trs, t);
    return found ? found->Get() : nullptr;
}

void TrTuto::OnCreated()
{
    trs[tutoType] = object;
}
