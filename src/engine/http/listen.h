// What servers of all kinds need to take connections.
#pragma once

#include <cstddef>
#include <cstdint>

namespace Http {

// The socket of a port of the loopback address, which the caller closes. The port is any free one when it is 0. Throws
// when it cannot be had.
int Listen(int& port);

bool IsHere(uint32_t address); // the caller is on this computer

void AllowManyFiles(); // as many as the system lets the process open; the usual limit is 1,024
// Gives `most`, or less where the process may open few files: the other server and the database need some, too.
size_t LimitConnections(size_t most);

} // namespace Http
