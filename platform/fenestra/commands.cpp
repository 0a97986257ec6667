#include "fenestra/commands.h"

#include <algorithm>
#include <deque>
#include <memory>
#include <optional>
#include <vector>

#include "dotnet/hosting.h"
#include "fenestra/frames.h"
#include "fenestra/inside/actions.h"
#include "fenestra/inside/callbacks.h"
#include "fenestra/inside/notices.h"
#include "fenestra/inside/toolbars.h"
#include "fundora/log.h"

namespace fenestra {
namespace {

constexpr int mostStates = 10000;  // running states without waiting

struct Level_s {  // the command itself, and the subcommands that it has called
    int object;
    int state;
    std::string parameter;
};

// A started command. Whoever runs one of its callbacks holds a pointer, so that context and data live until the callback returns.
struct Command_s {
    std::string name;
    std::vector<Level_s> levels;
    std::unique_ptr<int64_t[]> context, data;  // zeroed blocks that the callbacks share
    std::string led;                           // the case that led into the present state
    std::optional<std::string> chosen;         // the case set by the callback that runs; "" = the default way
    bool isTransient = false;
    int callbacks = 0;                                   // that run now, one inside the other
    enum { Nothing, Entering, Leaving } left = Nothing;  // its state, because a command started by its callback comes first
    bool isEnding = false;

    Object_s* State() const { return FindObject(levels.back().state); }
    Object_s* Input() const {
        const Object_s* state = State();
        const std::string input = state ? state->Text("INPUT") : "";
        return input.empty() ? nullptr : SearchRoot("input", input);
    }
    // What $parameter means in a state, and in the input that it waits for.
    const std::string& Parameter() const { return levels.back().parameter; }
    std::string InputParameter() const {
        const Object_s* state = State();
        const std::string parameter = state ? state->Text("INPUTPARAMETER") : "";
        return parameter == "\2" ? Parameter() : parameter;
    }
};
using Command_t = std::shared_ptr<Command_s>;

struct Machine_s {
    std::vector<Command_t> stack;                             // innermost last
    int endings = 0;                                          // commands whose last callbacks run
    std::deque<std::pair<std::string, std::string>> waiting;  // started meanwhile
};
Machine_s& Machine() {
    static Machine_s machine;
    return machine;
}

Command_t Top() { return Machine().stack.empty() ? nullptr : Machine().stack.back(); }
bool IsRunning(const Command_t& command) { return std::ranges::count(Machine().stack, command) != 0; }

Command_t InCallback() {  // the innermost command one of whose callbacks runs
    const auto& stack = Machine().stack;
    const auto found = std::find_if(stack.rbegin(), stack.rend(), [](const Command_t& c) { return c->callbacks > 0; });
    return found != stack.rend() ? *found : nullptr;
}

std::unique_ptr<int64_t[]> MakeBlock(const std::string& record) {
    const int size = FindRecordSize(record);
    return std::make_unique<int64_t[]>((size ? size : 4096) / 8 + 1);  // room enough for a record that nobody told the size of
}

class CallbackScope {
public:
    explicit CallbackScope(const Command_t& command) : command(command) { ++command->callbacks; }
    ~CallbackScope() { --command->callbacks; }

private:
    const Command_t command;
};

// A callback of the command: context, data, event, parameter.
intptr_t Call(const Command_t& command, da_handler_t handler, const fnk_event_t* event, const std::string& parameter) {
    const CallbackScope scope(command);
    return da_call(handler, DA_STATE, {Place(command->context.get()), Place(command->data.get()), Place(event), Place(parameter)});
}

da_handler_t FindHook(std::string_view name) {
    const Object_s* globals = SearchRoot("globals", "globals");
    return globals ? FindHandler(*globals, name) : nullptr;
}

void Announce(const Command_t& command) {
    const Object_s* input = command->Input();
    if (!input) return;
    const Object_s* state = command->State();
    if (const std::string prompt = (state->Find("PROMPT") ? state : input)->Text("PROMPT"); !prompt.empty())
        daf_setstatusbartext("main_frame", "status_text_1", prompt.c_str());
    const std::string name = input->Name();
    CallHook("INPUTINFOCALLBACK", DA_STATE, {0, 0, Place(name), Place(name)});
}

void Resume();

void End(const Command_t& command) {
    if (command->isEnding) return;
    command->isEnding = true;
    events::Log("end " + command->name);
    Machine_s& machine = Machine();
    ++machine.endings;
    if (const Object_s* described = FindObject(command->levels.front().object))
        Call(command, FindHandler(*described, "ENDCALLBACK"), nullptr,
             described->Find("ENDCALLBACKPARAMETER") ? described->Text("ENDCALLBACKPARAMETER") : command->levels.front().parameter);
    Call(command, FindHook("DELETECONTEXT"), nullptr, command->levels.front().parameter);
    --machine.endings;
    std::erase(machine.stack, command);
}

const Object_s* FindCase(const Object_s& state, std::string_view name) {
    for (const Object_s* child : state.children)
        if (child->Is("case") && child->Name() == name) return child;
    return nullptr;
}

// The state behind `name` on the innermost level; 0 = the end.
int StateNamed(const Command_s& command, const std::string& name) {
    const Object_s* level = FindObject(command.levels.back().object);
    if (!level || name == "END") return 0;
    for (const Object_s* state : level->children)
        if (state->Is("state") && (name == "START" || state->Name() == name)) return state->id;
    logPrintf(2, "Error: command %s has no state %s\n", command.name.c_str(), name.c_str());
    return 0;
}

int NextState(const Object_s& state) {
    const auto& states = state.parent->children;
    for (auto next = std::ranges::find(states, &state) + 1; next < states.end(); ++next)
        if ((*next)->Is("state")) return (*next)->id;
    return 0;
}

// Leaves the present state by the case that was chosen.
void Transit(Command_s& command) {
    const Object_s* state = command.State();
    if (!state) return;
    const std::string chosen = command.chosen.value_or("");
    const Object_s* row = chosen.empty() ? nullptr : FindCase(*state, chosen);
    const std::string next = row ? row->Text("NEXT") : chosen == "END" || chosen == "START" ? chosen : state->Text("NEXT");
    command.led = row ? chosen : "";
    command.levels.back().state = next.empty() ? NextState(*state) : StateNamed(command, next);
}

// Runs states until one waits for input or the command has ended.
void Proceed(const Command_t& command) {
    for (int states = 0; IsRunning(command) && !command->isEnding; ++states) {
        const Object_s* state = command->State();
        if (!state) {  // the end of this level
            if (command->levels.size() == 1) return End(command);
            command->levels.pop_back();
            command->chosen.reset();
            Transit(*command);
            continue;
        }
        if (states == mostStates) {
            logPrintf(2, "Error: command %s runs in a circle and was ended\n", command->name.c_str());
            return End(command);
        }
        if (state->Find("INPUT")) {
            if (command->Input()) return Announce(command);
            logPrintf(2, "Error: command %s waits for the unknown input %s and was ended\n", command->name.c_str(),
                      state->Text("INPUT").c_str());
            return End(command);
        }
        if (const std::string called = state->Text("SUBCOMMAND"); !called.empty()) {
            const Object_s* sub = SearchRoot("subcommand", called);
            const Object_s* first = sub ? SearchObject(const_cast<Object_s&>(*sub), "state", {}) : nullptr;
            if (first) {
                command->levels.push_back({sub->id, first->id, ParameterOf(*state, "SUBCOMMAND", command->Parameter())});
                command->chosen.reset();
                continue;
            }
            logPrintf(2, "Error: command %s calls the unknown subcommand %s\n", command->name.c_str(), called.c_str());
        }
        command->chosen.reset();
        Call(command, FindHandler(*state, "CALLBACK"), nullptr, ParameterOf(*state, "CALLBACK", command->Parameter()));
        if (!IsRunning(command)) return;
        if (Top() != command) {
            command->left = Command_s::Leaving;
            return;
        }
        Transit(*command);
    }
}

// After a command has ended: the one below goes on, and what was started meanwhile begins.
void Resume() {
    Machine_s& machine = Machine();
    if (machine.endings) return;
    if (const Command_t top = Top(); top && !top->callbacks) {
        if (const auto left = std::exchange(top->left, Command_s::Nothing)) {
            if (left == Command_s::Leaving) Transit(*top);
            Proceed(top);
            if (!IsRunning(top)) return Resume();
        } else {
            Announce(top);
        }
    }
    while (!machine.waiting.empty()) {
        const auto [name, parameter] = machine.waiting.front();
        machine.waiting.pop_front();
        das_startcommand(name.c_str(), parameter.c_str());
    }
}

void ProceedAndResume(const Command_t& command) {
    Proceed(command);
    if (!IsRunning(command)) Resume();
}

fnk_error Interrupt() {
    if (Machine().stack.empty()) return FNK_ERROR_REFUSED;
    static const std::string name = "INTERRUPT";
    CallHook("INPUTINFOCALLBACK", DA_STATE, {0, 0, Place(name), Place(name)});
    while (const Command_t top = Top()) {
        if (top->isEnding) break;  // sent by its own last callback
        End(top);
    }
    Resume();
    return FNK_ERROR_OK;
}

void RunInterruptHook() { CallHook("INTERRUPTCALLBACK", DA_ACTION, {0, 0, 0, Place("")}); }

fnk_error Start(const std::string& name, const std::string& parameter) {
    Machine_s& machine = Machine();
    const Object_s* described = SearchRoot("command", name);
    if (!described) {
        logPrintf(2, "Error: there is no description of the command %s\n", name.c_str());
        return FNK_ERROR_REFUSED;
    }
    if (machine.endings) {  // from a last callback: after it
        machine.waiting.emplace_back(name, parameter);
        return FNK_ERROR_OK;
    }
    if (std::ranges::any_of(machine.stack, [&](const Command_t& c) { return c->callbacks && c->name == name; })) {
        logPrintf(2, "Error: command %s was started inside itself\n", name.c_str());
        return FNK_ERROR_REFUSED;
    }
    const bool isTransient = described->Switch("TRANSIENT", false);
    if (const Command_t top = Top(); top && !top->callbacks) {
        if (!isTransient) {
            RunInterruptHook();
            Interrupt();
        } else if (top->name == name) {
            End(top);
        }
        described = SearchRoot("command", name);
        if (!described) return FNK_ERROR_REFUSED;
    }

    const auto command = std::make_shared<Command_s>();
    command->name = name;
    command->isTransient = isTransient;
    command->levels = {{described->id, 0, parameter}};
    command->levels.back().state = StateNamed(*command, "START");
    command->context = MakeBlock(SearchRoot("globals", "globals")->Text("CONTEXTSTRUCT"));
    command->data = MakeBlock(described->Text("STRUCT"));
    events::Log("start " + name + ' ' + parameter);
    machine.stack.push_back(command);
    const da_handler_t begin = FindHandler(*described, "BEGINCALLBACK");
    Call(command, FindHook("CREATECONTEXT"), nullptr, parameter);
    if (IsRunning(command) && !command->isEnding) Call(command, begin, nullptr, parameter);
    if (IsRunning(command) && Top() != command) {
        command->left = Command_s::Entering;
        return FNK_ERROR_OK;
    }
    ProceedAndResume(command);
    return FNK_ERROR_OK;
}

}  // namespace

void CallStep(da_handler_t handler, const std::string& parameter) {
    const auto context = MakeBlock(SearchRoot("globals", "globals")->Text("CONTEXTSTRUCT")), data = MakeBlock("");
    da_call(handler, DA_STATE, {Place(context.get()), Place(data.get()), 0, Place(parameter)});
}

bool IsCommandWaiting() {
    const Command_t top = Top();
    return top && !top->callbacks && top->Input();
}

bool HandleEvent(const fnk_event_t* event, const std::string& name) {
    const Command_t command = Top();
    if (!command || command->callbacks || command->isEnding) return false;
    const Object_s* input = command->Input();
    if (!input) return false;
    const Object_s* row = nullptr;
    for (const Object_s* child : input->children)
        if (child->Is("on") && child->Name() == name) row = child;
    if (!row) return false;

    command->chosen.reset();
    const int state = command->levels.back().state;
    const std::string own = command->InputParameter(), ownCase = row->Text("CASE");
    const std::string parameter = row->Find("CALLBACKPARAMETER") ? ParameterOf(*row, "CALLBACK", own) : own;
    const intptr_t answer = Call(command, FindHandler(*row, "CALLBACK"), event, parameter);
    if (!IsRunning(command) || command->levels.back().state != state) return true;
    if (answer == 0 && !command->chosen) command->chosen = ownCase;
    const Object_s* described = command->State();
    const std::string chosen = command->chosen.value_or("");
    const bool hasWay = described && !chosen.empty() && FindCase(*described, chosen);
    if (answer != 0 && !hasWay) return true;  // stays
    if (Top() != command) {
        command->left = Command_s::Leaving;
        return true;
    }
    Transit(*command);
    ProceedAndResume(command);
    return true;
}

void HandleCursor(const fnk_event_t& event) {
    const Command_t command = Top();
    if (!command || command->callbacks) return;
    const Object_s* input = command->Input();
    if (!input) return;
    std::string parameter = ParameterOf(*input, "CURSORCALLBACK", command->InputParameter());
    if (parameter.empty()) parameter = input->Text("DRAWERPARAMETER") == "\2" ? command->InputParameter() : input->Text("DRAWERPARAMETER");
    Call(command, FindHandler(*input, "CURSORCALLBACK"), &event, parameter);
}

fnk_error CancelCommand() {
    const Command_t top = Top();
    if (!top || !top->isTransient || top->callbacks) {
        RunInterruptHook();
        return FNK_ERROR_OK;
    }
    End(top);
    Resume();
    return FNK_ERROR_OK;
}

// --- Actions -------------------------------------------------------------------------------------

fnk_error RunAction(const Object_s& source, const Entry_s& entry) {
    if (const std::string command = source.Text("COMMAND"); !command.empty())
        return das_startcommand(command.c_str(), source.Text("COMMANDPARAMETER").c_str());
    if (const da_handler_t handler = FindHandler(source, "CALLBACK")) {
        const bool hasParameter = source.Find("CALLBACKPARAMETER") || entry.isToggle;
        const std::string parameter = source.Find("CALLBACKPARAMETER") ? ParameterOf(source, "CALLBACK") : entry.name;
        events::Log("callback " + source.Text("CALLBACK") + ' ' + (hasParameter ? parameter : ""));
        da_call(handler, DA_ACTION, {Place(entry.frame), Place(entry.name), entry.check, hasParameter ? Place(parameter) : 0});
        return FNK_ERROR_OK;
    }
    if (const std::string method = source.Text("METHOD"); !method.empty())
        return dotnet::Invoke(method.c_str(), source.Text("METHODPARAMETER").c_str()) == 0 ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
    return FNK_ERROR_REFUSED;
}

fnk_error StartEntry(const Object_s& entry, const std::string& frame, int check, bool isRecorded) {
    if (!IsEntryEnabled(entry)) return FNK_ERROR_REFUSED;
    const Object_s* action = entry.Is("action") ? &entry : ActionOf(entry);
    const Object_s& source = action ? *action : entry;
    const Entry_s from{frame, entry.Name(), check, entry.Is("checkoption")};
    if (action) SetAttribute(*SearchRoot("globals", "globals"), "LASTACTIONID", action->id);
    drive::Operation_s step{"callback", {source.Text("CALLBACK"), source.Text("CALLBACKPARAMETER")}};
    if (action) {
        const std::string parameter = action->Text(action->Find("COMMAND") ? "COMMANDPARAMETER" : "CALLBACKPARAMETER");
        step = {"action", {action->Name(), parameter}};
    } else if (from.isToggle) {  // its callback alone would switch nothing
        const Object_s* place = entry.parent;
        while (place->Is("mainoption") || place->Is("suboption")) place = place->parent;
        step = {"option", {place->Is("toolbar") ? frame : place->Name(), entry.Name(), std::string(check ? "1" : "0")}};
    }
    if (!isRecorded) NotifyOperation(step);
    const int id = source.id;
    const Object_s* left = FindObject(id);  // an observer may have changed the tree
    return left ? RunAction(*left, from) : FNK_ERROR_REFUSED;
}

}  // namespace fenestra

using namespace fenestra;

fnk_error das_startaction(const char* name) {
    if (!name || !*name) return FNK_ERROR_REFUSED;
    if (const Object_s* action = SearchRoot("action", name)) return RunAction(*action, {"", name, 0});
    return dotnet::Invoke(name, "") == 0 ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
}

fnk_error das_startcommand(const char* name, const char* parameter) {
    return name && *name ? Start(name, parameter ? parameter : "") : FNK_ERROR_REFUSED;
}

fnk_error das_sendmessage(const char* message) {
    if (!message || !*message) return FNK_ERROR_REFUSED;
    if (std::string_view(message) == "INTERRUPT") return Interrupt();
    return HandleEvent(nullptr, message) ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
}

fnk_error das_settransitioncase(const char* name) {
    const Command_t command = InCallback();
    if (!command) return FNK_ERROR_REFUSED;
    command->chosen = name ? name : "";
    return FNK_ERROR_OK;
}

const char* das_gettransitioncase() {
    static std::string led;
    const Command_t running = InCallback(), command = running ? running : Top();
    if (!command || command->led.empty()) return nullptr;
    led = command->led;
    return led.c_str();
}

const char* das_getcommandname() {
    static std::string name;
    const Command_t command = Top();
    if (!command) return nullptr;
    const Object_s* level = FindObject(command->levels.back().object);
    name = command->levels.size() > 1 && level ? level->Name() : command->name;
    return name.c_str();
}

const char* das_getcommandparameter() {
    static std::string parameter;
    const Command_t command = Top();
    if (!command) return nullptr;
    parameter = command->levels.front().parameter;
    return parameter.c_str();
}

const char* das_getsubcommandparameter() {
    static std::string parameter;
    const Command_t command = Top();
    if (!command || command->levels.size() < 2) return nullptr;
    parameter = command->levels.back().parameter;
    return parameter.c_str();
}

fnk_error das_registercsharpdll(const char* assembly) { return dotnet::RegisterAssembly(assembly) == 0 ? FNK_ERROR_OK : FNK_ERROR_REFUSED; }
