// Http: requests to servers, those of this machine included. A reply comes for every status, and never inside the
// request. Certificates are checked, redirects not followed.
#pragma once

#include "engine/time/async.h"

#include <string>
#include <string_view>
#include <vector>

struct HttpHeader
{
    std::string name;
    std::optional<std::string> value{}; // none: the header is left out; an empty text is sent
};
using HttpHeaders = std::vector<HttpHeader>;

const std::string* FindHeader(const HttpHeaders& headers, std::string_view name); // in any case; none when absent

struct HttpReply
{
    int status = 200;
    HttpHeaders headers{};
    std::string body{};
};

// No answer: no such host, no connection, a broken one. A time-out is a TaskTimedOut.
struct HttpFailure : std::runtime_error
{
    using std::runtime_error::runtime_error;
};
// Nothing was sent: the address is not an absolute http one, or a header has a line break.
struct HttpBadRequest : std::invalid_argument
{
    using std::invalid_argument::invalid_argument;
};

namespace Http {

inline constexpr float kTimeout = 100; // seconds

Task<HttpReply> Get(std::string url, HttpHeaders headers = {}, float timeout = kTimeout);
// The body is JSON in UTF-8 unless the headers say otherwise.
Task<HttpReply> Post(std::string url, HttpHeaders headers, std::string body, float timeout = kTimeout);

bool IsAddress(const std::string& text); // an absolute one of http or https

std::string StatusName(int status); // 409 is "Conflict"; the number when it has no name

// All but letters, digits and "-._~" as %XX, by RFC 3986.
std::string PercentEncode(std::string_view text);

} // namespace Http
