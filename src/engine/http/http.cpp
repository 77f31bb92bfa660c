// All transfers run on one thread, which sleeps while there are none. Only it touches the library's handles; it gets
// requests through a queue and posts the replies.
#include "engine/http/http.h"

#include "engine/owned.h"
#include "engine/text/strings.h"

#include <boost/beast/http/status.hpp>
#include <curl/curl.h>
#include <fmt/format.h>

#include <mutex>
#include <thread>

namespace {

using Handle = Owned<CURL, curl_easy_cleanup>;
using Multi = Owned<CURLM, curl_multi_cleanup>;
using Url = Owned<CURLU, curl_url_cleanup>;
using List = Owned<curl_slist, curl_slist_free_all>;

// 262,144 bytes, asked for as the library's receive buffer.
constexpr long kBuffer = 1 << 18; // a save is long

// One request and all that its handle points to. The library keeps bare pointers to the body,
// headers, error text and this object, so it lives on the heap and keeps its address while its
// owner moves between queues. The handle stands last, so it is destroyed before what it points to.
struct Transfer
{
    std::string url;
    std::string body;
    List headers;
    bool hasBody;
    float timeout;
    std::stop_token cancelled;
    Completion<std::shared_ptr<HttpReply>> completion; // used on the main thread only; here it is just carried

    std::shared_ptr<HttpReply> reply = std::make_shared<HttpReply>();
    // Empty until the library writes to it, which is how Finish tells whether there is a detailed
    // message.
    char problem[CURL_ERROR_SIZE] = "";
    Handle handle;
};

// The unnamed argument is the item size, which the library fixes at 1. Returning anything but
// `size` would abort the transfer.
size_t TakeBody(char* data, size_t, size_t size, void* transfer)
{
    static_cast<Transfer*>(transfer)->reply->body.append(data, size);
    return size;
}

// Called line by line, status line and closing blank line included; the blank one has no colon and
// is dropped. The split is at the first colon, so values may contain more.
size_t TakeHeader(char* data, size_t, size_t size, void* transfer)
{
    const std::string_view line(data, size);
    HttpHeaders& headers = static_cast<Transfer*>(transfer)->reply->headers;
    if (line.starts_with("HTTP/"))
        headers.clear(); // what came before belonged to an interim reply
    else if (const size_t colon = line.find(':'); colon != line.npos)
        headers.push_back({std::string(line.substr(0, colon)), std::string(Trim(line.substr(colon + 1)))});
    return size;
}

// Callers reach the thread through `added`, under the mutex, and Wake. `running` belongs to the
// thread until the destructor has joined it.
class Transport
{
public:
    void Add(std::unique_ptr<Transfer> transfer)
    {
        {
            const std::lock_guard lock(mutex);
            added.push_back(std::move(transfer));
        }
        Wake();
    }
    void Wake() { curl_multi_wakeup(multi.get()); } // to see what is new or cancelled

    // The end of the process: what still runs is cut.
    ~Transport()
    {
        // Stop is requested before waking: the other way round, the thread could wake, see no
        // request and sleep again for up to a minute. Joining comes before `running` is touched
        // from here.
        thread.request_stop();
        Wake();
        thread.join();
        for (const auto& transfer : running)
            curl_multi_remove_handle(multi.get(), transfer->handle.get());
    }

private:
    void Work(const std::stop_token& stop)
    {
        while (!stop.stop_requested()) {
            std::vector<std::unique_ptr<Transfer>> fresh;
            {
                const std::lock_guard lock(mutex);
                // Takes the whole queue at once, so the lock is not held while transfers are set
                // up.
                fresh.swap(added);
            }
            for (auto& transfer : fresh)
                Start(std::move(transfer));
            // Comes after the start of new transfers and before any data moves, so a request
            // cancelled in the queue is dropped unsent. Its completion is left unanswered, as the
            // task that waited has ended.
            std::erase_if(running, [this](const auto& transfer) {
                if (!transfer->cancelled.stop_requested())
                    return false;
                curl_multi_remove_handle(multi.get(), transfer->handle.get());
                return true;
            });
            int count = 0;
            curl_multi_perform(multi.get(), &count);
            // Finish removes the handle, which invalidates the message, so the values are passed
            // on rather than the message.
            while (const CURLMsg* message = curl_multi_info_read(multi.get(), &count))
                if (message->msg == CURLMSG_DONE)
                    Finish(message->easy_handle, message->data.result);
            // Sleeps until a socket, a library timer or Wake needs it, at most 60 seconds. A Wake
            // that came before this call still ends it at once.
            curl_multi_poll(multi.get(), nullptr, 0, 60'000, nullptr);
        }
    }

    void Start(std::unique_ptr<Transfer> transfer)
    {
        transfer->handle.reset(curl_easy_init());
        // The option function is variadic and converts nothing, so values must arrive in the exact
        // type: hence 1L and the casts below.
        const auto set = [handle = transfer->handle.get()](CURLoption option, auto value) {
            curl_easy_setopt(handle, option, value);
        };
        set(CURLOPT_URL, transfer->url.c_str());
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        set(CURLOPT_NOPROXY, "localhost,127.0.0.1"); // the service that the game starts for itself
        set(CURLOPT_HTTPHEADER, transfer->headers.get());
        // Setting the fields makes the request a POST, even with an empty body; without them it
        // stays a GET. The size is given because the body may contain zero bytes, and the body is
        // not copied.
        if (transfer->hasBody) {
            set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(transfer->body.size()));
            set(CURLOPT_POSTFIELDS, transfer->body.data());
        }
        set(CURLOPT_BUFFERSIZE, kBuffer);
        set(CURLOPT_ACCEPT_ENCODING, ""); // whatever can be unpacked
        set(CURLOPT_TIMEOUT_MS, static_cast<long>(transfer->timeout * 1000));
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_QUICK_EXIT, 1L); // else the end of the process waits for a name that nobody knows
        set(CURLOPT_ERRORBUFFER, transfer->problem);
        set(CURLOPT_WRITEFUNCTION, &TakeBody);
        set(CURLOPT_WRITEDATA, transfer.get());
        set(CURLOPT_HEADERFUNCTION, &TakeHeader);
        set(CURLOPT_HEADERDATA, transfer.get());
        curl_multi_add_handle(multi.get(), transfer->handle.get());
        running.push_back(std::move(transfer));
    }

    void Finish(CURL* handle, CURLcode result)
    {
        const auto found =
            std::ranges::find(running, handle, [](const auto& transfer) { return transfer->handle.get(); });
        const std::unique_ptr<Transfer> transfer = std::move(*found);
        running.erase(found);
        curl_multi_remove_handle(multi.get(), handle);

        // Any answer from the server counts as success here, a 404 too; its status goes into the
        // reply. Failures are those of the transfer itself.
        if (result == CURLE_OK) {
            long status = 0;
            curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
            transfer->reply->status = static_cast<int>(status);
            Post([completion = std::move(transfer->completion), reply = transfer->reply] {
                completion.Complete(reply);
            });
            return;
        }
        const std::string problem = *transfer->problem ? transfer->problem : curl_easy_strerror(result);
        const std::exception_ptr error = result == CURLE_OPERATION_TIMEDOUT
                                             ? std::make_exception_ptr(TaskTimedOut())
                                             : std::make_exception_ptr(HttpFailure(problem));
        Post([completion = std::move(transfer->completion), error] { completion.Fail(error); });
    }

    // Runs while the first member is built, so the library is set up before the thread or any
    // handle needs it.
    static CURLM* Open()
    {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        return curl_multi_init();
    }

    Multi multi{Open()};
    std::vector<std::unique_ptr<Transfer>> running; // of the thread
    std::mutex mutex;
    std::vector<std::unique_ptr<Transfer>> added;
    std::jthread thread{[this](const std::stop_token& stop) { Work(stop); }}; // last: it uses the members above
};

List HeaderList(const HttpHeaders& headers, bool hasBody)
{
    List list;
    const auto add = [&](const std::string& line) {
        curl_slist* longer = curl_slist_append(list.get(), line.c_str());
        // Appending to a list returns the same head, so ownership is let go first; reset would
        // otherwise free the list just extended.
        static_cast<void>(list.release());
        list.reset(longer);
    };
    for (const HttpHeader& header : headers) {
        // A header without a value is left out, and FindHeader skips it too, so a Content-Type
        // without one still gets the default below.
        if (!header.value)
            continue;
        // The length 3 makes the zero byte part of the set; it would cut the line short, and a
        // line break would begin another header.
        if ((header.name + *header.value).find_first_of(std::string_view("\r\n\0", 3)) != std::string::npos)
            throw HttpBadRequest("the header " + header.name + " has a line break");
        // To the library "Name;" means a header with an empty value, while "Name:" would remove
        // the header.
        add(header.value->empty() ? header.name + ";" : header.name + ": " + *header.value);
    }
    if (hasBody && !FindHeader(headers, "Content-Type"))
        add("Content-Type: application/json; charset=utf-8");
    add("Expect:"); // large bodies are sent without asking first
    return list;
}

// Cuts the transfer off when the task that waits for it ends.
struct Waiting
{
    Transport& transport;
    std::stop_source cancelling{};

    ~Waiting()
    {
        // Also runs after a normal end, when the transfer has already left `running` and the wake
        // finds nothing to cancel.
        cancelling.request_stop();
        transport.Wake();
    }
};

// Takes its arguments by value, since a coroutine may outlive the caller's temporaries.
Task<HttpReply> Send(std::string url, HttpHeaders headers, std::string body, bool hasBody, float timeout)
{
    if (!Http::IsAddress(url))
        throw HttpBadRequest("the address is not an absolute http address: " + url);
    // Built by the first valid request, which also starts the thread, and shared by all later
    // ones.
    static Transport transport;
    auto transfer = std::make_unique<Transfer>();
    transfer->url = std::move(url);
    transfer->body = std::move(body);
    transfer->headers = HeaderList(headers, hasBody);
    transfer->hasBody = hasBody;
    transfer->timeout = timeout;
    const Waiting waiting{transport};
    transfer->cancelled = waiting.cancelling.get_token();
    // Copied before the transfer is moved away; from then on the thread owns it.
    Completion<std::shared_ptr<HttpReply>> completion = transfer->completion;
    transport.Add(std::move(transfer));
    const std::shared_ptr<HttpReply> reply = co_await completion;
    co_return std::move(*reply);
}

} // namespace

// The result points into `headers` and lasts no longer than they do. The first match wins; null
// means none has a value.
const std::string* FindHeader(const HttpHeaders& headers, std::string_view name)
{
    for (const HttpHeader& header : headers)
        if (header.value && EqualsIgnoreCase(header.name, name))
            return &*header.value;
    return nullptr;
}

Task<HttpReply> Http::Get(std::string url, HttpHeaders headers, float timeout)
{
    return Send(std::move(url), std::move(headers), {}, false, timeout);
}

Task<HttpReply> Http::Post(std::string url, HttpHeaders headers, std::string body, float timeout)
{
    return Send(std::move(url), std::move(headers), std::move(body), true, timeout);
}

bool Http::IsAddress(const std::string& text)
{
    const Url parsed(curl_url());
    const bool isAbsolute = curl_url_set(parsed.get(), CURLUPART_URL, text.c_str(), 0) == CURLUE_OK;
    char* scheme = nullptr;
    if (isAbsolute)
        curl_url_get(parsed.get(), CURLUPART_SCHEME, &scheme, 0);
    const std::string name = scheme ? scheme : "";
    curl_free(scheme);
    return name == "http" || name == "https";
}

// Works byte by byte: a space becomes %20, and a letter of two UTF-8 bytes becomes two groups. The
// cast keeps bytes above 127 from being formatted as negative numbers.
std::string Http::PercentEncode(std::string_view text)
{
    constexpr std::string_view kPlain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~";
    std::string encoded;
    for (char c : text) {
        if (kPlain.find(c) != kPlain.npos)
            encoded += c;
        else
            encoded += fmt::format("%{:02X}", static_cast<unsigned char>(c));
    }
    return encoded;
}

std::string Http::StatusName(int status)
{
    namespace http = boost::beast::http;
    // 404 gives "NotFound" and 207 "MultiStatus"; a number the library does not know, such as 299,
    // comes back as "299".
    const http::status known = http::int_to_status(static_cast<unsigned>(status));
    if (known == http::status::unknown || status == 444 || status == 499 ||
        status == 599) // no standard has these three
        return std::to_string(status);
    std::string name = http::obsolete_reason(known).to_string(); // "Not Found"
    std::erase_if(name, [](char c) { return c == ' ' || c == '-'; });
    return name;
}
