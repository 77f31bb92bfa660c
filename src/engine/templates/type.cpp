#include "engine/templates/type.h"

#include <pugixml.hpp>

namespace {

std::unordered_map<std::string, const TypeInfo*>& Registered()
{
    static std::unordered_map<std::string, const TypeInfo*> types;
    return types;
}

} // namespace

void Types::Add(std::string name, const TypeInfo& type)
{
    const_cast<TypeInfo&>(type).name = name;
    Registered()[std::move(name)] = &type;
}

const TypeInfo* Types::Find(std::string_view name)
{
    const auto found = Registered().find(std::string(name));
    return found == Registered().end() ? nullptr : found->second;
}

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
        if (const auto found = type->operations.find(operation); found != type->operations.end())
            return &found->second;
    return nullptr;
}

void TypeInfo::CopyFields(const Component& from, Component& to) const
{
    for (const TypeInfo* type = this; type; type = type->base)
        for (const auto& field : type->fields)
            field->Copy(&from, &to);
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

Object* FollowPath(Object& base, std::string_view path)
{
    Object* at = &base;
    for (std::string_view step : SplitValue(path, '/')) {
        if (step == "..")
            at = at->Parent();
        else if (step != ".")
            at = at->Find(step);
        if (!at)
            return nullptr;
    }
    return at;
}
