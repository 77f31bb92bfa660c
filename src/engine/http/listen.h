// A port of the loopback address on which connections arrive.
#pragma once

namespace Http {

// The socket, which the caller closes. The port is any free one when it is 0. Throws when it cannot be had.
int Listen(int& port);

} // namespace Http
