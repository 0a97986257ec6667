/*
 * Keeps tables of classes and of their living objects, and lets other processes use them by lines
 * of JSON. The server passes each line to answer, which parses it and leaves the work to handle;
 * call then turns JSON arguments into cmrValue_t values, runs the method and turns the results
 * back. All of this shares the one State_s. A class has to be registered with its module and then
 * offered by cmr_com_registerclassobject before create accepts it. Objects end through
 * destroyObjects, whether their client asks, their client goes, their module is unregistered or
 * the socket closes.
 */
#include "comra/comra.h"

#include <signal.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <map>
#include <memory>
#include <nlohmann/json.hpp>

#include "comra/server.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/json.h"
#include "fundora/log.h"
#include "os/environment.h"

namespace {

using nlohmann::json;
using namespace std::chrono_literals;

// The shared type keeps the class and its destroy function alive for this object, even when its
// module is unregistered during a call.
struct Object_s {
    std::shared_ptr<const cmrClass_s> type;
    void* pointer;
    int client;
    // isInCall holds off destruction while a method runs; isDoomed remembers that it was asked
    // for, so that the end of the call carries it out.
    bool isInCall = false, isDoomed = false;
};

struct State_s {
    std::map<std::string, std::vector<std::shared_ptr<const cmrClass_s>>, std::less<>> modules;
    std::map<std::string, std::vector<std::string>, std::less<>> libraries;
    // Plain pointers to classes that modules owns, so cmr_unregister has to take them out before
    // it lets the classes go.
    std::map<int, cmrClassObject_t> offered;  // by cookie
    // Both are raised before use: the first cookie and the first object are 1, and the number of
    // an ended object isn't given out again.
    int lastCookie = 0, lastObject = 0;
    std::map<int, Object_s> objects;
    std::unique_ptr<comra::Server_c> server;
    bool isAnswering = false, isBusy = false;
    std::string message;  // of the method that runs
};

// Made at first use and never deleted, so no destructor runs at exit: only cmr_com_uninit closes
// the server and ends the objects.
State_s& state() {
    static State_s& all = *new State_s;
    return all;
}

// Modules are searched in the order of their names, so if two have a class of the same name, the
// first module's class is found.
std::shared_ptr<const cmrClass_s> findClass(std::string_view name) {
    for (const auto& [module, classes] : state().modules)
        for (const auto& type : classes)
            if (name == type->name) return type;
    return nullptr;
}

// Ends the objects that isMeant picks. One whose method is running stays in the table, marked as
// doomed, because the method still uses its pointer.
void destroyObjects(const std::function<bool(const Object_s&)>& isMeant) {
    // Objects leave the table before a destroy function runs, so one that comes back into this
    // table neither meets them again nor upsets the loop above.
    std::vector<Object_s> ended;
    for (auto entry = state().objects.begin(); entry != state().objects.end();) {
        Object_s& object = entry->second;
        if (!isMeant(object) || object.isInCall) {
            object.isDoomed |= isMeant(object);  // its method is still running
            ++entry;
        } else {
            ended.push_back(object);
            entry = state().objects.erase(entry);
        }
    }
    for (const Object_s& object : ended)
        if (object.type->destroy) object.type->destroy(object.pointer);
}

// ---- Calls

struct Refusal_s {
    int code;
    std::string message;
};
// The first two are codes of JSON-RPC itself; the last is from the range it leaves to servers.
constexpr int unknownMethod = -32601, wrongParameters = -32602, busy = -32000;

// Only the parameter after it shows that a parameter is a count: with (n, list), place 0 is a
// count because place 1 has an arrayCount.
bool isCount(const cmrMethod_s& method, size_t place) {  // of the array behind it
    return place + 1 < method.parameters.size() && method.parameters[place + 1].arrayCount != 0;
}

// The variant must already hold the parameter's own type, as the method gets it by reference and
// may read or fill it as that type.
cmrValue_t emptyValue(const cmrParameter_s& parameter) {
    if (parameter.arrayCount) return std::vector<int32_t>();
    if (parameter.type == 2) return 0.0;
    if (parameter.type == 3) return std::string();
    return int32_t{0};
}

// Refuses instead of cutting off: 3000000000 is too large, and 1.0 is no integer to the JSON
// library.
int32_t toInteger(const cmrParameter_s& parameter, const json& value) {
    if (!value.is_number_integer() || value < INT32_MIN || value > INT32_MAX)
        throw Refusal_s{wrongParameters, std::string(parameter.name) + ": an integer of 32 bits was expected"};
    return value.get<int32_t>();
}

cmrValue_t toValue(const cmrParameter_s& parameter, const json& value) {
    if (parameter.arrayCount) {
        if (!value.is_array()) throw Refusal_s{wrongParameters, std::string(parameter.name) + ": a list was expected"};
        std::vector<int32_t> numbers;
        for (const json& number : value) numbers.push_back(toInteger(parameter, number));
        return numbers;
    }
    // Whole numbers are accepted for a double as well, so 3 arrives as 3.0.
    if (parameter.type == 2 && value.is_number()) return value.get<double>();
    if (parameter.type == 3 && value.is_string()) return value.get<std::string>();
    if (parameter.type == 0) return toInteger(parameter, value);
    throw Refusal_s{wrongParameters, std::string(parameter.name) + ": a value of another type was expected"};
}

// Builds one value for each parameter, runs the method and collects the out values. All arguments
// are checked before the method starts, so a refused call has had no effect on the object.
json call(Object_s& object, const json& parameters) {
    const std::string name = parameters.at("method").get<std::string>();
    const cmrMethod_s* method = nullptr;
    // The interfaces are searched as one list; of methods with the same name, the first is taken.
    for (const cmrInterface_s& interface : object.type->interfaces)
        for (const cmrMethod_s& candidate : interface.methods)
            if (!method && name == candidate.name) method = &candidate;
    if (!method) throw Refusal_s{unknownMethod, "no method " + name};

    const json arguments = parameters.value("arguments", json::array());
    std::vector<cmrValue_t> values;
    size_t used = 0;
    for (size_t i = 0; i < method->parameters.size(); i++) {
        const cmrParameter_s& parameter = method->parameters[i];
        // The caller sends neither out parameters nor counts, so they get a placeholder and don't
        // use up an argument.
        if (parameter.out || isCount(*method, i)) {
            values.push_back(emptyValue(parameter));
            continue;
        }
        const bool isGiven = arguments.is_object() ? arguments.contains(parameter.name) : used < arguments.size();
        if (!isGiven) throw Refusal_s{wrongParameters, std::string(parameter.name) + " is missing"};
        values.push_back(toValue(parameter, arguments.is_object() ? arguments.at(parameter.name) : arguments.at(used)));
        ++used;
        // Fills in the count that was left at 0 one step before. For (n, list) and the arguments
        // [[5,6,7]], values[0] becomes 3 and values[1] holds the three numbers.
        if (parameter.arrayCount && i > 0) values[i - 1] = static_cast<int32_t>(std::get<std::vector<int32_t>>(values[i]).size());
    }
    // With arguments by name, this also finds misspelt or surplus names: two names given and one
    // used leaves 1 < 2.
    if (used < arguments.size()) throw Refusal_s{wrongParameters, "too many arguments, or one that the method doesn't have"};

    // Drops what was told outside a call, so that the answer holds only this method's message.
    state().message.clear();
    const int status = method->function(object.pointer, values);
    json out = json::array();
    for (size_t i = 0; i < values.size(); i++)
        if (method->parameters[i].out && !isCount(*method, i))
            out.push_back(std::visit([](const auto& value) { return json(value); }, values[i]));
    json answer = {{"status", status}, {"out", std::move(out)}};
    if (!state().message.empty()) answer["message"] = state().message;
    return answer;
}

json describe() {
    json classes = json::array();
    for (const auto& [cookie, type] : state().offered) {
        json methods = json::array();
        for (const cmrInterface_s& interface : type->interfaces)
            for (const cmrMethod_s& method : interface.methods) {
                json parameters = json::array();
                for (size_t i = 0; i < method.parameters.size(); i++) {
                    const cmrParameter_s& parameter = method.parameters[i];
                    // Callers see the same parameters here that call expects from them, so both
                    // leave out the counts.
                    if (isCount(method, i)) continue;
                    const char* kind = parameter.arrayCount  ? "integers"
                                       : parameter.type == 2 ? "number"
                                       : parameter.type == 3 ? "text"
                                                             : "integer";
                    parameters.push_back({{"name", parameter.name}, {"type", kind}, {"out", parameter.out}});
                }
                methods.push_back({{"name", method.name}, {"parameters", std::move(parameters)}});
            }
        classes.push_back({{"name", type->name}, {"methods", std::move(methods)}});
    }
    return classes;
}

// An object belongs to the client that created it; the number of another client's object is
// refused like an unknown one.
Object_s& findObject(int client, const json& parameters) {
    const auto found = state().objects.find(parameters.at("object").get<int>());
    if (found == state().objects.end() || found->second.client != client) throw Refusal_s{wrongParameters, "no such object"};
    return found->second;
}

json handle(int client, const std::string& request, const json& parameters) {
    if (request == "describe") return describe();
    if (request == "create") {
        const auto type = findClass(parameters.at("class").get<std::string>());
        // Compares the class itself, not its name: being registered with a module isn't enough, it
        // must be offered at this moment.
        const bool isOffered = std::ranges::any_of(state().offered, [&](const auto& entry) { return entry.second == type.get(); });
        void* pointer = type && isOffered && type->create ? type->create() : nullptr;
        if (!pointer) throw Refusal_s{wrongParameters, "no such class, or it refused"};
        state().objects.emplace(++state().lastObject, Object_s{type, pointer, client});
        return state().lastObject;
    }
    if (request == "call") {
        // The reference stays good during the call: map entries don't move, and isInCall keeps
        // destroyObjects from erasing this one.
        Object_s& object = findObject(client, parameters);
        object.isInCall = true;
        // Has to run after a failure too, or the object would count as in a call for good and
        // never be destroyed. It may erase the object, so nothing may use the reference
        // afterwards.
        const auto end = [&] {
            object.isInCall = false;
            if (object.isDoomed) destroyObjects([](const Object_s& other) { return other.isDoomed; });
        };
        try {
            json result = call(object, parameters);
            end();
            return result;
        } catch (...) {
            end();
            throw;
        }
    }
    if (request == "destroy") {
        const Object_s& object = findObject(client, parameters);
        destroyObjects([&](const Object_s& other) { return &other == &object; });
        return true;
    }
    throw Refusal_s{unknownMethod, "create, call, destroy or describe was expected"};
}

// Turns one line into one reply line, or into an empty string when nothing is to be sent. Failures
// become error replies here, so they don't reach the server's loop.
std::string answer(int client, std::string_view line) {
    json message = tools::TryParseJson(line), reply = {{"jsonrpc", "2.0"}, {"id", nullptr}};
    const auto refuse = [&](int code, const std::string& text) { reply["error"] = {{"code", code}, {"message", text}}; };
    if (message.is_discarded()) {
        refuse(-32700, "no JSON");
    } else if (!message.is_object() || !message.value("method", json()).is_string()) {
        refuse(-32600, "no request");
    } else {
        reply["id"] = message.value("id", json());
        // Only requests with an id are dropped; a notice expects no reply, so its sender may well
        // have hung up already.
        if (message.contains("id") && state().server && state().server->HasHungUp(client)) return {};  // it may have asked again meanwhile
        try {
            if (state().isBusy) throw Refusal_s{busy, "busy: the program waits for an answer of its user"};
            reply["result"] = handle(client, message["method"], message.value("params", json::object()));
        } catch (const Refusal_s& refusal) {
            refuse(refusal.code, refusal.message);
        } catch (const json::exception& wrong) {
            // This handler must stand before the one for std::exception, the base of
            // json::exception, or unreadable parameters would be reported as an internal failure.
            logText(1, std::string("Warning: a call of another program can't be read: ") + wrong.what() + '\n');
            refuse(wrongParameters, "\"params\" has no number \"object\", or no text \"method\" or \"class\", as this request needs it");
        } catch (const std::exception& failure) {
            refuse(-32603, failure.what());
        }
        if (!message.contains("id")) return {};  // a notice
    }
    // Without indentation the reply has no line break, which would end the message early. Text
    // that isn't UTF-8 gets replacement characters; by default dump would throw.
    return reply.dump(-1, ' ', false, json::error_handler_t::replace);
}

std::string serverFile(std::string_view library) {
    return tool_create_full_filename(os::KnownFolder(os::Folder_e::Data), std::string(library) + ".json");
}

// Each program has a socket with its number for a name, and takes it away at its end, unless it was killed.
void forgetKilledPrograms(const std::string& folder) {
    for (const std::string& file : tool_get_files_from_dir(folder, "*.sock")) {
        // atoi stops at the dot, so "4711.sock" gives 4711, and a name without a number gives 0
        // and is left alone. Signal 0 only asks whether the process exists; ESRCH says that it
        // doesn't.
        const int program = std::atoi(file.c_str());
        if (program > 0 && ::kill(program, 0) != 0 && errno == ESRCH) tool_remove_file(tool_create_full_filename(folder, file));
    }
}

}  // namespace

// ---- The socket

bool cmr_com_init(std::function<void()> wake) {
    // A second call keeps the running server and ignores the new wake.
    if (state().server) return true;
    const std::string folder = os::KnownFolder(os::Folder_e::Runtime);
    forgetKilledPrograms(folder);
    const std::string path = tool_create_full_filename(folder, std::to_string(::getpid()) + ".sock");
    state().server = comra::Server_c::Open(
        path, answer, [](int client) { destroyObjects([=](const Object_s& object) { return object.client == client; }); }, std::move(wake));
    return state().server != nullptr;
}

void cmr_com_uninit() {
    // The server goes first, so no further request can create objects. It doesn't report its
    // clients as gone, hence the next line; an object in a call ends when that call returns.
    state().server = nullptr;
    destroyObjects([](const Object_s&) { return true; });
}

void cmr_com_idle() {
    if (!state().server || state().isAnswering) return;  // a call that lets the program's events run
    state().isAnswering = true;
    // The time is checked between lines, so a single long method can take more than the 5 ms.
    state().server->Serve(std::chrono::steady_clock::now() + 5ms);
    state().isAnswering = false;
}

// Reads the waiting requests as usual, but answer refuses each with the busy code before handle
// sees it. They are used up: a caller has to ask again.
void cmr_com_decline() {
    state().isBusy = true;
    cmr_com_idle();
    state().isBusy = false;
}

// Keeps the last text only; a second call during the same method replaces the first.
void cmr_tell(std::string_view message) { state().message = message; }

// ---- Tables

bool cmr_register(std::string_view module, std::vector<cmrClass_s> classes) {
    const auto [place, isNew] = state().modules.try_emplace(std::string(module));
    if (!isNew) return false;
    // Each class gets an allocation of its own, so the pointers given out as class objects stay
    // valid when the vector grows.
    for (cmrClass_s& type : classes) place->second.push_back(std::make_shared<const cmrClass_s>(std::move(type)));
    return true;
}

bool cmr_unregister(std::string_view module) {
    const auto found = state().modules.find(module);
    if (found == state().modules.end()) return false;
    // Holds the classes until the end of this function, while offers and objects are still
    // compared with them. With the module out of the table, findClass no longer finds them.
    const auto classes = std::move(found->second);
    state().modules.erase(found);
    for (const auto& type : classes) {
        std::erase_if(state().offered, [&](const auto& entry) { return entry.second == type.get(); });
        destroyObjects([&](const Object_s& object) { return object.type == type; });
    }
    return true;
}

// The name later becomes a file name, so it is checked here. A library that is already registered
// keeps its first list, and the result is false.
bool cmr_com_register(std::string_view library, std::vector<std::string> classes) {
    return tool_is_valid_filename(library) && state().libraries.try_emplace(std::string(library), std::move(classes)).second;
}

// Forgets the list in memory only; a file written by cmr_com_registerserver stays until
// cmr_com_unregisterserver.
bool cmr_com_unregister(std::string_view library) {
    const auto found = state().libraries.find(library);
    if (found == state().libraries.end()) return false;
    state().libraries.erase(found);
    return true;
}

bool cmr_com_registerserver(std::string_view library) {
    const auto found = state().libraries.find(library);
    if (found == state().libraries.end()) return false;
    const json record = {{"program", os::ExecutablePath()}, {"arguments", {"-Embedding"}}, {"classes", found->second}};
    return tools::SaveFile(serverFile(library), record.dump(2) + '\n');
}

// Doesn't consult the table, so it also works for a library that isn't registered now; therefore
// it checks the name itself.
bool cmr_com_unregisterserver(std::string_view library) { return tool_is_valid_filename(library) && tool_remove_file(serverFile(library)); }

cmrClassObject_t cmr_com_getclassobject(std::string_view className) { return findClass(className).get(); }

// Offering a class twice gives two cookies, and it stays available until both are revoked.
int cmr_com_registerclassobject(cmrClassObject_t type) {
    if (!type) return 0;
    state().offered[++state().lastCookie] = type;
    return state().lastCookie;
}

// Only stops new creations; objects that exist live on.
bool cmr_com_revokeclassobject(int cookie) { return state().offered.erase(cookie) > 0; }

void* cmr_malloc(size_t size) { return std::malloc(size); }
void cmr_free(void* memory) { std::free(memory); }
