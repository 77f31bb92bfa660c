/*
 * Holds the parts of type description that need no template: a registry of types by name, the
 * queue of start actions, and the work done over lists of fields. A TypeInfo keeps only its own
 * fields and operations, so lookups, copies and visits walk the chain of base pointers. For
 * reading, ReadRecord hands each attribute or child element to the field of that name; a reference
 * field follows paths from a base object and binds its slots to what it finds. Faults travel back
 * as text, empty when all went well.
 */
#include "engine/templates/type.h"

#include "engine/lists.h"

#include <pugixml.hpp>

namespace {

std::unordered_map<std::string, const TypeInfo*>& Registered()
{
    static std::unordered_map<std::string, const TypeInfo*> types;
    return types;
}

// A static inside a function, because AtStart objects in other files may be constructed before
// this file's globals would be.
std::vector<void (*)()>& StartActions()
{
    static std::vector<void (*)()> actions;
    return actions;
}

} // namespace

AtStart::AtStart(void (*action)())
{
    StartActions().push_back(action);
}

void AtStart::RunAll()
{
    // The list is taken out before the loop, so a second call finds it empty, and an action that
    // adds another one can't disturb the iteration; the added one waits for the next call.
    for (const auto action : std::exchange(StartActions(), {}))
        action();
}

void Types::Add(std::string name, const TypeInfo& type)
{
    const_cast<TypeInfo&>(type).name = name;
    // Only the address is kept, so the type must live as long as the registry is used. A second
    // type under the same name replaces the first.
    Registered()[std::move(name)] = &type;
}

const TypeInfo* Types::Find(std::string_view name)
{
    const auto* found = FindValue(Registered(), std::string(name));
    return found ? *found : nullptr;
}

FieldInfo::~FieldInfo() = default;

TypeInfo::TypeInfo(void (*describe)(TypeInfo&))
{
    describe(*this);
}

TypeInfo::~TypeInfo() = default;

void TypeInfo::AddField(std::string_view fieldName, std::unique_ptr<FieldInfo> field)
{
    field->name = fieldName;
    fields.push_back(std::move(field));
}

void TypeInfo::AddOperation(std::string_view operation, OperationInfo info)
{
    operations[std::string(operation)] = std::move(info);
}

// The class itself comes before its bases, so a field hides one of the same name further up.
const FieldInfo* TypeInfo::FindField(std::string_view fieldName) const
{
    for (const TypeInfo* type = this; type; type = type->base)
        for (const auto& field : type->fields)
            if (field->name == fieldName)
                return field.get();
    return nullptr;
}

const OperationInfo* TypeInfo::FindOperation(const std::string& operation) const
{
    for (const TypeInfo* type = this; type; type = type->base)
        if (const auto* found = FindValue(type->operations, operation))
            return found;
    return nullptr;
}

// Fields are assigned from one component to the other, references included: afterwards the copy
// points to the same objects as the original. Both components must be of this class or derived
// from it, as the fields cast without a check.
void TypeInfo::CopyFields(const Component& from, Component& to) const
{
    for (const TypeInfo* type = this; type; type = type->base)
        for (const auto& field : type->fields)
            field->Copy(const_cast<Component*>(&from), &to);
}

void TypeInfo::VisitReferences(Component& component, const ReferenceVisitor& visit) const
{
    for (const TypeInfo* type = this; type; type = type->base)
        for (const auto& field : type->fields)
            if (field->HasReferences())
                field->VisitReferences(&component, visit);
}

void TypeInfo::VisitFields(const std::function<void(const FieldInfo&)>& visit) const
{
    if (base)
        base->VisitFields(visit);
    for (const auto& field : fields)
        visit(*field);
}

// ---- Fields

template class TypeDetail::ValueField<bool>;
template class TypeDetail::ValueField<int>;
template class TypeDetail::ValueField<float>;
template class TypeDetail::ValueField<std::string>;

std::string TypeDetail::ReadResult(bool isRead, std::string_view text)
{
    return isRead ? "" : "cannot read \"" + std::string(text) + "\"";
}

std::string TypeDetail::ReferenceField::Read(void* owner, std::string_view text, Object& base) const
{
    const auto paths = IsList() ? SplitValue(text, ';') : std::vector{text};
    // A list needs one slot for each path before the visit, because the visit steps through slots
    // and paths together: "a; b/c" makes two slots.
    Resize(owner, paths.size());
    std::string fault;
    auto path = paths.begin();
    VisitReferences(owner, [&](const ReferenceSlot& slot) {
        Object* const target = FollowPath(base, *path);
        // A later fault overwrites an earlier one, and the visit goes on, so the other references
        // are still bound.
        if (!target)
            fault = "there is no \"" + std::string(*path) + "\"";
        else if (!slot.Bind(target))
            fault = "\"" + std::string(*path) + "\" lacks the component";
        ++path;
    });
    return fault;
}

std::string TypeDetail::ReferenceField::ReadElement(void*, const pugi::xml_node&, Object&) const
{
    return "is written as an attribute";
}

std::string TypeDetail::ReferenceField::BindByName(void* owner, Object& base) const
{
    bool isSet = false;
    // A single reference counts as set when it has a target. A list counts as set as soon as it
    // has one entry, even an unbound one, since the visitor runs once for each entry.
    VisitReferences(owner, [&](const ReferenceSlot& slot) { isSet = isSet || IsList() || slot.Target(); });
    if (isSet)
        return {};
    Object* found = nullptr;
    for (Object* child : base.Children())
        if (!found)
            found = child->FindBelow(name);
    if (!found)
        return optional ? "" : "nothing of that name below";

    // A list takes the direct children of the object found, not the object itself.
    const std::vector<Object*> targets = IsList() ? found->Children() : std::vector{found};
    Resize(owner, targets.size());
    std::string fault;
    auto target = targets.begin();
    VisitReferences(owner, [&](const ReferenceSlot& slot) {
        if (!slot.Bind(*target))
            fault = "\"" + (*target)->name + "\" lacks the component";
        ++target;
    });
    return fault;
}

// Attributes are read before child elements, and the first fault ends the reading with the earlier
// values left in place. Each level puts its name in front, as in "items: size: cannot read "x"".
std::string TypeDetail::ReadRecord(const Fields& fields, void* record, const pugi::xml_node& element, Object& base)
{
    const auto find = [&fields](std::string_view name) -> const FieldInfo* {
        for (const auto& field : fields)
            if (field->name == name)
                return field.get();
        return nullptr;
    };
    for (const pugi::xml_attribute& attribute : element.attributes()) {
        const FieldInfo* field = find(attribute.name());
        const std::string fault = field ? field->Read(record, attribute.value(), base) : "no such field";
        if (!fault.empty())
            return std::string(attribute.name()) + ": " + fault;
    }
    for (const pugi::xml_node& child : element.children()) {
        const FieldInfo* field = find(child.name());
        const std::string fault = field ? field->ReadElement(record, child, base) : "no such field";
        if (!fault.empty())
            return std::string(child.name()) + ": " + fault;
    }
    return {};
}

// "../door" goes to the parent and then to its child "door". A path without steps gives the base
// itself.
Object* FollowPath(Object& base, std::string_view path)
{
    Object* at = &base;
    for (std::string_view step : SplitValue(path, '/')) {
        if (step == "..")
            at = at->Parent();
        else if (step != ".")
            at = at->Find(step);
        // Checked after each step, since the next one is called on this object.
        if (!at)
            return nullptr;
    }
    return at;
}
