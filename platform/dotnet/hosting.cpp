/*
 * Answers calls made by method name without needing a runtime. Invoke splits the path, completes
 * class and assembly from the table of known methods, notes the call and hands it to Answer, which
 * tries the handlers, then the host, then a default by kind. Handlers, host, assembly names and
 * noted calls live in one registry that is built on first use, with the session file handlers
 * already in it.
 */
#include "dotnet/hosting.h"

#include <algorithm>
#include <deque>
#include <exception>
#include <map>
#include <set>

#include "dotnet/native/session_files.h"
#include "fundora/log.h"

namespace dotnet {
namespace {

constexpr int refused = 8, deepest = 32;
constexpr size_t mostCalls = 1000;

enum Kind_e {
    Event,   // nobody listens: no failure
    Start,   // start-up goes on without it
    Work,    // the user asked for it
    Native,  // C++ handlers that ship
};
struct Method_s {
    const char *assembly, *cls, *method;
    Kind_e kind;
};
constexpr Method_s knownMethods[] = {
#define X(assembly, cls, method, kind) {assembly, cls, method, kind},
#include "dotnet/known_methods.inc"
#undef X
};

struct Registry_s {
    std::map<std::string, Handler_t, std::less<>> handlers;
    std::vector<std::string> assemblies;  // short names, the last registered last
    Host_i* host = nullptr;
    std::deque<Call_s> calls;
    std::set<std::string> reported;
    int depth = 0;
};

// The filling lambda writes to `registry` directly: calling SetHandler there would enter this
// function again while `isFilled` is still being initialised.
Registry_s& Registry() {
    static Registry_s registry;
    static const bool isFilled = [] {
        AddSessionFileHandlers([](std::string_view path, Handler_t handler) { registry.handlers.emplace(path, std::move(handler)); });
        return true;
    }();
    (void)isFilled;
    return registry;
}

// Without a class the first table row with that method name wins, so the order of rows matters
// when classes share a name.
const Method_s* FindKnown(const Call_s& call) {
    const auto found = std::ranges::find_if(
        knownMethods, [&](const Method_s& m) { return call.method == m.method && (call.cls.empty() || call.cls == m.cls); });
    return found != std::end(knownMethods) ? found : nullptr;
}

std::string ClassPath(const Call_s& call) { return call.cls.empty() ? call.method : call.cls + '.' + call.method; }

// From the most to the least special.
std::vector<std::string> PathsOf(const Call_s& call) { return {call.assembly + '/' + ClassPath(call), ClassPath(call), call.method}; }

// The kit is not told whose method it calls.
std::string AssemblyOf(const Call_s& call, const Method_s* known) {
    if (known) return known->assembly;
    const Registry_s& registry = Registry();
    // Searched backwards, so the assembly registered last wins. Only a handler set under the full
    // "Assembly/Class.Method" tells that an assembly has the method.
    for (auto assembly = registry.assemblies.rbegin(); assembly != registry.assemblies.rend(); ++assembly)
        if (registry.handlers.contains(*assembly + '/' + ClassPath(call))) return *assembly;
    return {};
}

int Answer(const Call_s& call, const Method_s* known) {
    Registry_s& registry = Registry();
    for (const std::string& path : PathsOf(call))
        if (const auto found = registry.handlers.find(path); found != registry.handlers.end()) {
            const Handler_t handler = found->second;  // it may remove itself
            return handler(call) == 0 ? 0 : refused;
        }
    // An empty answer means that the host lacks the method, so the defaults below still apply; a
    // failure from the host is final.
    if (registry.host)
        if (const auto answer = registry.host->Call(call)) return *answer == 0 ? 0 : refused;
    // A method that is not in the table counts as Work and is refused.
    const Kind_e kind = known ? known->kind : Work;
    if (kind == Start && registry.reported.insert(ClassPath(call)).second)
        logPrintf(1, "%s: no .NET host, going on without\n", ClassPath(call).c_str());
    return kind == Event || kind == Start ? 0 : refused;
}

}  // namespace

int RegisterAssembly(const char* fullName) {
    if (!fullName || !*fullName) return refused;
    Registry_s& registry = Registry();
    // Cuts at the first comma: "Abc, Version=1" is listed as "Abc", while the host gets the full
    // name.
    std::string name(fullName, std::string_view(fullName).find(',') == std::string_view::npos ? std::string_view(fullName).size()
                                                                                              : std::string_view(fullName).find(','));
    if (registry.host && !registry.host->Load(fullName)) return refused;
    // A name registered again moves to the end and so takes precedence in AssemblyOf.
    std::erase(registry.assemblies, name);
    registry.assemblies.push_back(std::move(name));
    return 0;
}

int Invoke(const char* path, const char* parameter) {
    const std::string_view text = path ? path : "";
    const size_t dot = text.find('.');
    // "A.B" and "B" pass; ".B", "A." and "A.B.C" are refused. Without a dot, npos + 1 wraps to 0
    // and the second search finds nothing either.
    if (text.empty() || dot == 0 || dot == text.size() - 1 || text.find('.', dot + 1) < text.size()) return refused;
    Call_s call;
    if (dot != std::string_view::npos) call.cls = text.substr(0, dot);
    call.method = text.substr(dot == std::string_view::npos ? 0 : dot + 1);
    call.parameter = parameter ? parameter : "";
    const Method_s* known = FindKnown(call);
    // Filled in before Answer builds its paths, so that a bare "Method" also reaches a handler set
    // for "Class.Method".
    if (known && call.cls.empty()) call.cls = known->cls;
    call.assembly = AssemblyOf(call, known);

    Registry_s& registry = Registry();
    if (registry.depth == deepest) {
        logPrintf(2, "Error: %s was called too deep inside itself\n", text.data());
        return refused;
    }
    // Noted before it is answered, so failed calls are listed too, but not those refused above.
    registry.calls.push_back(call);
    if (registry.calls.size() > mostCalls) registry.calls.pop_front();
    ++registry.depth;
    int answer = refused;
    // Whatever a handler throws ends here; otherwise `depth` would stay raised and later calls
    // would run into the limit.
    try {
        answer = Answer(call, known);
    } catch (const std::exception& error) {
        logPrintf(2, "Error: %s failed: %s\n", text.data(), error.what());
    } catch (...) {
        logPrintf(2, "Error: %s failed\n", text.data());
    }
    --registry.depth;
    return answer;
}

void SetHandler(std::string_view path, Handler_t handler) {
    if (handler)
        Registry().handlers.insert_or_assign(std::string(path), std::move(handler));
    else if (const auto found = Registry().handlers.find(path); found != Registry().handlers.end())
        Registry().handlers.erase(found);
}

void SetHost(Host_i* host) { Registry().host = host; }
bool HasHost() { return Registry().host != nullptr; }

std::vector<Call_s> TakeCalls() {
    auto& calls = Registry().calls;
    std::vector<Call_s> taken(std::make_move_iterator(calls.begin()), std::make_move_iterator(calls.end()));
    calls.clear();
    return taken;
}

// `previous` stays empty when the path had no handler, and SetHandler in the destructor then
// removes the path. Guards on the same path must end in reverse order, or an older handler comes
// back too early.
HandlerGuard::HandlerGuard(std::string_view path, Handler_t handler) : path(path) {
    if (const auto found = Registry().handlers.find(path); found != Registry().handlers.end()) previous = found->second;
    SetHandler(path, std::move(handler));
}
HandlerGuard::~HandlerGuard() { SetHandler(path, std::move(previous)); }

}  // namespace dotnet
