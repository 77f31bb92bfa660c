// Templates: trees of objects written as XML, assets/templates/<domain>/<Name>.xml.
//
//   <Object name="Popup_Common" rect="center 860x520">      attributes of every object: name tag layer active position
//     <Popup_Common/>                                       rotation scale mirrored; rect adds a RectTransform
//     <Image sprite="panel"/>                               a component with its fields
//     <Object name="text"> … </Object>                      a child
//     <Use template="ButtonFace" name="btYes" caption="Str_Yes">   another template with its parameters …
//       <Image color="red"/> <Object name="label"> … </Object>     … whose parts are overridden by kind or by path
//     </Use>
//   </Object>
//
// A template declares parameters as <Param name="caption" value="the default"/> and writes $caption in its attributes.
// References that are left out bind to the descendant of the field's name, lists to that descendant's children;
// field="path/to/node" names another node, starting below the component's own object ("." is itself, "/" the root).
//
// Each template is parsed once into a prototype, which Instantiate copies.
#pragma once

#include "engine/templates/type.h"

struct Problem
{
    std::string file;
    int line = 0;
    std::string text;
};

namespace Templates {

// The prototype, to copy or to read values of its parts from; none when there is no such template. A part that cannot
// be read is logged once and left out.
const Object* Find(std::string_view name);

bool Has(std::string_view name); // without reading it

// Reads a template from text, for tests and tools; it is known by its name from then on.
const Object* Define(std::string name, std::string_view xml);
void ForgetDefined(); // only the files count again

// Every fault of a template, and of all templates in the asset folder. There the values of a template that others use
// are checked in those: the operations that its buttons call may be theirs.
std::vector<Problem> Check(std::string_view name);
std::vector<Problem> CheckAll();

} // namespace Templates
