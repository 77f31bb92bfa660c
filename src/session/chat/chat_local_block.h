// Players whose lines this player doesn't want to see, on this device. The lines stay; what he sees is masked.
#pragma once

#include "rules/shared/chat_records.h"

namespace ChatLocalBlock_Game {

bool IsBlocked(const std::string& uid, const std::string& nickname);
void Set(const std::string& uid, const std::string& nickname, bool blocked);

ChatMessage Mask(ChatMessage message);
std::vector<ChatMessage> Mask(std::vector<ChatMessage> messages);

} // namespace ChatLocalBlock_Game
