// The layout of the chat window. Its classes find their parts by name. A template may be no more than a picture of the
// window, with a place for the lines and one for the input: what is drawn there is made to work, what is missing is
// made.
#pragma once

class Object;

void CompleteChatLayout(Object& window);
