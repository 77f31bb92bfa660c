#pragma once

namespace ChartContent_Orvane {

void Use(); // from now on, entering the lobby loads published tables from the game's own service

} // namespace ChartContent_Orvane
