#pragma once

namespace ChartContent_Orvane {

void Use(); // the lobby's entry takes published tables from the game's own service

} // namespace ChartContent_Orvane
