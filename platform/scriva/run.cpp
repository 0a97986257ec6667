/*
 * Runs the Lua texts of one macro in a coroutine that the program resumes turn by turn. A Lua
 * function notes what it waits for and yields; the next Continue asks IsReady, which carries out a
 * pending step, and Resume then goes on in the function's continuation, which reads the answer,
 * failure or refusal from the run. Both sides share the Run_c object, which Lua code finds through
 * the extra space of its state. A run ends with its last text, an exit, an error or a stop; after
 * that Continue just returns true.
 */
#include "scriva/run.h"

#include <cstdlib>
#include <lua5.4/lua.hpp>

#include "fundora/log.h"
#include "fundora/process.h"
#include "os/process.h"
#include "os/text.h"

// Lua is linked in its C++ build: errors and yields are exceptions, so that objects on the way are destroyed.

namespace scriva {
namespace {

using namespace std::chrono_literals;
constexpr int maxTries = 200;  // turns that a step may wait for its dialog

// Keeps Lua's two kinds of numbers apart: 3 arrives as int64_t, 3.0 as double. Nil becomes an
// empty text, and a table or a function raises a Lua error in luaL_checklstring.
Value_t readValue(lua_State* L, int place) {
    switch (lua_type(L, place)) {
        case LUA_TBOOLEAN: return lua_toboolean(L, place) != 0;
        case LUA_TNUMBER:
            if (lua_isinteger(L, place)) return int64_t{lua_tointeger(L, place)};
            return double{lua_tonumber(L, place)};
        case LUA_TNIL: return std::string();
        default: {
            size_t length = 0;
            const char* text = luaL_checklstring(L, place, &length);
            return std::string(text, length);
        }
    }
}

int pushValue(lua_State* L, const Value_t& value) {
    if (const bool* on = std::get_if<bool>(&value))
        lua_pushboolean(L, *on);
    else if (const int64_t* whole = std::get_if<int64_t>(&value))
        lua_pushinteger(L, *whole);
    else if (const double* number = std::get_if<double>(&value))
        lua_pushnumber(L, *number);
    else
        lua_pushlstring(L, std::get<std::string>(value).data(), std::get<std::string>(value).size());
    return 1;
}

// A macro that takes memory without end fails, and the program goes on.
void* allocate(void* sum, void* block, size_t before, size_t after) {
    constexpr size_t most = size_t{1} << 30;
    size_t& used = *static_cast<size_t*>(sum);
    if (!block) before = 0;  // it tells what the new block is for
    // Only growth is checked, so shrinking and freeing work even at the limit. With 1000 bytes
    // left, growing a block from 500 to 1600 bytes asks for 1100 more and gets null, which Lua
    // turns into a memory error if collecting garbage doesn't help.
    if (after > before && after - before > most - used) return nullptr;
    if (!after) std::free(block);
    void* const moved = after ? std::realloc(block, after) : nullptr;
    // A failed realloc leaves the old block as it was, so the sum must not change then.
    if (moved || !after) used = used - before + after;
    return moved;
}

std::string textOf(lua_State* L, int place) {
    size_t length = 0;
    const char* text = luaL_tolstring(L, place, &length);
    std::string copy(text, length);
    lua_pop(L, 1);
    return copy;
}

}  // namespace

struct Run_c::Functions_s {
    // A new coroutine gets a copy of the main state's extra space, so this works for whichever
    // state calls.
    static Run_c& Of(lua_State* L) { return **static_cast<Run_c**>(lua_getextraspace(L)); }

    // In the run's own coroutine lua_yieldk returns control to the program, and behind is called
    // after the next resume. Elsewhere a yield would end up in the macro's own code or isn't
    // allowed, so this serves events until IsReady and then calls behind itself.
    static int Wait(lua_State* L, Wait_e what, lua_KFunction behind) {
        Run_c& run = Of(L);
        run.waitsFor = what;
        if (L == run.thread && lua_isyieldable(L)) return lua_yieldk(L, 0, 0, behind);
        while (!run.isStopped && !run.IsReady())
            host::ServeEvents();  // in a coroutine of the macro's own, or in a comparison of table.sort
        run.waitsFor = Nothing;
        return behind(L, LUA_YIELD, 0);
    }

    static std::string LineOf(lua_State* L) {  // "row:3: ", also where a function of ours lies between
        // Level 1 is the caller of the verb. For a step passed on by Select or RunMacro that is a
        // C function, which has no line, so level 2 is asked.
        for (int level = 1; level <= 2; ++level) {
            luaL_where(L, level);
            const std::string place = textOf(L, -1);
            lua_pop(L, 1);
            if (!place.empty()) return place;
        }
        return {};
    }

    // A function that Lua doesn't know is a step of the dialog kit; its name is the upvalue.
    static int CallVerb(lua_State* L) {
        Step_s step{lua_tostring(L, lua_upvalueindex(1)), {}};
        for (int i = 1; i <= lua_gettop(L); i++) {
            step.arguments.push_back(readValue(L, i));
            const auto text = std::get_if<std::string>(&step.arguments.back());
            if (text && !os::IsUtf8(*text))
                return luaL_error(L, "%s gets a text that isn't UTF-8: save its file as UTF-8", step.verb.c_str());
        }
        step.place = LineOf(L);
        Run_c& run = Of(L);
        // IsReady reads the step from here, and reads it again at each further try, so it has to
        // outlive this call.
        run.step = std::move(step);
        run.tries = 0;
        return Wait(L, Step, [](lua_State* state, int, lua_KContext) {
            Run_c& run = Of(state);
            if (!run.failure.empty()) {
                // The failure must stand at the end of the message, because Resume recognises a
                // failed step by that ending.
                pushValue(state, run.step.place + run.failure);
                return lua_error(state);
            }
            // A refusal replaces only a yes-or-no answer, by false and the reason; a text or a
            // number goes back as it is.
            if (run.refusal.empty() || !std::holds_alternative<bool>(run.answer)) return pushValue(state, run.answer);
            return pushValue(state, false) + pushValue(state, run.refusal);
        });
    }
    static int FindVerb(lua_State* L) {  // __index of the globals
        // Lua asks here only for globals that don't exist. Reading one gives a function and not
        // nil, so "if done then" holds even when done was never set.
        if (lua_type(L, 2) != LUA_TSTRING) return 0;
        lua_pushvalue(L, 2);
        lua_pushcclosure(L, CallVerb, 1);
        return 1;
    }
    static int Select(lua_State* L) {  // both Lua's own function, select(2, …) or select("#", …), and the step with a dialog's name
        const bool isOwn = lua_isnumber(L, 1) || (lua_isstring(L, 1) && std::string_view(lua_tostring(L, 1)) == "#");
        return PassOn(L, isOwn ? 1 : 2);
    }
    static int PassOn(lua_State* L, int upvalue) {  // to that function, with all arguments
        lua_pushvalue(L, lua_upvalueindex(upvalue));
        lua_insert(L, 1);
        // The continuation lets a step yield inside this call; with plain lua_call Wait would have
        // to fall back to its loop. The call consumes the function and its arguments, so all that
        // is left on the stack are results.
        lua_callk(L, lua_gettop(L) - 1, LUA_MULTRET, 0, [](lua_State* state, int, lua_KContext) { return lua_gettop(state); });
        return lua_gettop(L);
    }

    static int Log(lua_State* L) {
        logText(1, textOf(L, 1) + '\n');
        return 0;
    }
    static int Parameter(lua_State* L) {
        // param("file") reads the environment variable QAT_MACRO_PARAM_file; one that isn't set
        // gives an empty text.
        const char* value = std::getenv(("QAT_MACRO_PARAM_" + textOf(L, 1)).c_str());
        lua_pushstring(L, value ? value : "");
        return 1;
    }
    static int Setting(lua_State* L) { return pushValue(L, GetSetting(textOf(L, 1))); }
    static int Pause(lua_State* L) {
        // The limits are 0 and one day: a negative time is over at once, and a huge one can't
        // overflow the time point.
        Of(L).wakeUp =
            std::chrono::steady_clock::now() + std::chrono::milliseconds(std::clamp<lua_Integer>(luaL_checkinteger(L, 1), 0, 86'400'000));
        return Wait(L, Clock, [](lua_State*, int, lua_KContext) { return 0; });
    }
    static int RunMacro(lua_State* L) {  // run(name), or the step with picks: run("acmd_create_joint", "", "obj#126", "obj#130")
        if (lua_gettop(L) > 2) return PassOn(L, 1);
        const std::string name = textOf(L, 1);
        // The shared code stays at -1 while the other macro runs. IsReady waits until it is 0 or
        // more, and the continuation returns it to the script.
        if (!(Of(L).otherCode = RunInside(name))) return luaL_error(L, "the macro %s can't be read", name.c_str());
        return Wait(L, OtherMacro, [](lua_State* state, int, lua_KContext) { return pushValue(state, int64_t{*Of(state).otherCode}); });
    }
    static int Start(lua_State* L) {
        const std::string program = textOf(L, 1), arguments = lua_gettop(L) > 1 ? textOf(L, 2) : std::string();
        lua_pushboolean(L, os::FindProgram(program).empty() ? tools::OpenDocument(program)
                                                            : tools::is_valid_shell(tools::StartProgram(program, arguments)));
        return 1;
    }
    static int Exit(lua_State* L) {
        Run_c& run = Of(L);
        run.code = static_cast<int>(luaL_optinteger(L, 1, 0));
        // Resume looks at this flag before the status, so the run ends the same way whether
        // control comes back by the yield or by the error below.
        run.isExited = true;
        if (L == run.thread && lua_isyieldable(L)) return lua_yield(L, 0);  // for good; an error might be caught
        return luaL_error(L, "exit");
    }

    // Now and then while the macro computes: the program must not hang in a loop without steps.
    static void Look(lua_State* L, lua_Debug*) {
        Run_c& run = Of(L);
        // The hook is called after every 100,000 instructions, but a turn is broken off only after
        // 100 ms. Nothing is being waited for then, so the next Continue resumes at once.
        if (std::chrono::steady_clock::now() - run.resumed < 100ms) return;
        if (L == run.thread && lua_isyieldable(L)) {
            lua_yield(L, 0);
            return;
        }
        host::ServeEvents();
        run.resumed = std::chrono::steady_clock::now();
        if (run.isStopped) luaL_error(L, "stopped");
    }
};

// Needs at least one source, since Continue takes the first without asking. In the class, memory
// must stay declared before state: lua_newstate already allocates and counts in it.
Run_c::Run_c(std::vector<Source_s> given) : sources(std::move(given)), state(lua_newstate(allocate, &memory)) {
    *static_cast<Run_c**>(lua_getextraspace(state)) = this;
    const luaL_Reg libraries[] = {{LUA_GNAME, luaopen_base},        {LUA_COLIBNAME, luaopen_coroutine}, {LUA_TABLIBNAME, luaopen_table},
                                  {LUA_STRLIBNAME, luaopen_string}, {LUA_MATHLIBNAME, luaopen_math},    {LUA_UTF8LIBNAME, luaopen_utf8},
                                  {LUA_IOLIBNAME, luaopen_io},      {LUA_OSLIBNAME, luaopen_os}};
    for (const auto& [name, open] : libraries) {
        luaL_requiref(state, name, open, 1);
        lua_pop(state, 1);
    }
    // os.exit would end the whole program and not just the macro, and os.execute would hold it up
    // until the command is done.
    for (const auto& [library, function] : {std::pair("os", "exit"), {"os", "execute"}, {"io", "popen"}}) {
        lua_getglobal(state, library);
        lua_pushnil(state);
        lua_setfield(state, -2, function);
        lua_pop(state, 1);
    }
    // Lua's own function is fetched before its name is overwritten. It becomes upvalue 1 and the
    // step upvalue 2, the order that Select relies on.
    lua_getglobal(state, "select");
    lua_pushliteral(state, "select");
    lua_pushcclosure(state, Functions_s::CallVerb, 1);
    lua_pushcclosure(state, Functions_s::Select, 2);
    lua_setglobal(state, "select");
    const luaL_Reg own[] = {{"log", Functions_s::Log},    {"param", Functions_s::Parameter}, {"setting", Functions_s::Setting},
                            {"wait", Functions_s::Pause}, {"start", Functions_s::Start},     {"exit", Functions_s::Exit}};
    for (const auto& [name, function] : own) lua_register(state, name, function);
    lua_pushliteral(state, "run");
    lua_pushcclosure(state, Functions_s::CallVerb, 1);
    lua_pushcclosure(state, Functions_s::RunMacro, 1);
    lua_setglobal(state, "run");
    lua_pushglobaltable(state);
    lua_createtable(state, 0, 1);
    lua_pushcfunction(state, Functions_s::FindVerb);
    lua_setfield(state, -2, "__index");
    lua_setmetatable(state, -2);
    lua_pop(state, 1);
    // The thread is left on the stack of state on purpose: that reference keeps it from being
    // collected as garbage.
    thread = lua_newthread(state);
    lua_sethook(thread, Functions_s::Look, LUA_MASKCOUNT, 100'000);
}

Run_c::~Run_c() { lua_close(state); }

bool Run_c::Continue() {
    if (isStopped && !isEnded) End(3, "stopped");
    if (isEnded || !IsReady()) return isEnded;
    waitsFor = Nothing;
    if (isBegun) {
        Resume(0);
        return isEnded;
    }
    const Source_s& source = sources[current];
    // luaL_loadbufferx doesn't skip a byte order mark, so its three bytes are cut off here. The @
    // before the name makes messages begin with name:line:, and "t" admits only source text.
    const std::string_view text = std::string_view(source.text).substr(source.text.starts_with("\xEF\xBB\xBF") ? 3 : 0);
    if (luaL_loadbufferx(thread, text.data(), text.size(), ("@" + source.name).c_str(), "t") != LUA_OK) {
        End(1, lua_tostring(thread, -1));
        return true;
    }
    isBegun = true;
    Resume(0);
    return isEnded;
}

// Does what the macro waits for, as far as that is possible now.
bool Run_c::IsReady() {
    switch (waitsFor) {
        case Nothing: return true;
        case Clock: return std::chrono::steady_clock::now() >= wakeUp;
        case OtherMacro: return *otherCode >= 0;
        case Step: break;
    }
    failure.clear();
    refusal.clear();
    answer = true;
    const host::Outcome_e outcome = host::RunStep(step, answer);
    // Only turns with NotYet are counted; the 200th makes the step fail as one that waits in vain.
    if (outcome == host::Outcome_e::NotYet && ++tries < maxTries) return false;
    if (outcome != host::Outcome_e::Done) {
        failure = ToLua(step) + (outcome == host::Outcome_e::Failed ? " can't be done: " : " waits in vain: ") + host::WhyNot(step);
    } else if (const auto [why, isTold] = host::Refusal(); !why.empty()) {
        hasRefusedSteps = true;
        refusal = ToLua(step) + " was refused: " + why;
        // A refusal that the script was told of still counts and is logged, but is left out of the
        // list for the user.
        if (!isTold) untold.push_back(step.place + refusal);
        logText(2, "Warning: macro " + step.place + refusal + '\n');
    }
    return true;
}

void Run_c::Resume(int arguments) {
    resumed = std::chrono::steady_clock::now();
    int results = 0;
    const int status = lua_resume(thread, state, arguments, &results);
    if (isExited) {
        isEnded = true;
        if (code) problem = sources.back().name + ": it ends with code " + std::to_string(code);
    } else if (status == LUA_YIELD) {
        lua_pop(thread, results);
    } else if (status != LUA_OK) {
        const std::string why = textOf(thread, -1);
        // Code 2 is only for the error of the failed step itself. If the macro caught that with
        // pcall and later breaks off for another reason, the ending differs and the code is 1.
        End(!failure.empty() && why.ends_with(failure) ? 2 : 1, why);
    } else {
        lua_settop(thread, 0);
        // The next Continue loads the next text into the same state, where it finds the globals
        // that this one has set.
        isBegun = false;
        isEnded = ++current == sources.size();
    }
}

void Run_c::NoteRefusalsOf(const Run_c& called) {
    // A called macro that ended with exit(0) passes nothing on, since HasRefusedSteps is false for
    // it.
    if (!called.HasRefusedSteps()) return;
    hasRefusedSteps = true;
    untold.insert(untold.end(), called.untold.begin(), called.untold.end());
}

std::string Run_c::UntoldRefusals() const {
    constexpr size_t most = 10;
    std::string all;
    if (!HasRefusedSteps()) return all;
    for (size_t i = 0; i < std::min(untold.size(), most); ++i) all += (i ? "\n" : "") + untold[i];
    return untold.size() > most ? all + "\n…" : all;
}

void Run_c::End(int result, const std::string& why) {
    code = result;
    isEnded = true;
    // For a macro named row, "row:3: …" stays as it is, an error in a text loaded before it
    // becomes "row: lib:3: …", and a stop reads "row: stopped".
    const std::string place = sources.back().name + ":";
    problem = why.starts_with(place) ? why : place + " " + why;
    logText(2, "Error: macro " + problem + '\n');
}

}  // namespace scriva
