// Completes the template of the chat window, whose classes find their parts by name. The template may be no more than a
// picture of the window, with a place for the lines and one for the input: parts that are only drawn get their widgets,
// and missing ones are added.
#pragma once

class Object;

void CompleteChatLayout(Object& window);
