/*
 * Defines functions of namespace os whose bodies do no work of their own: each hands its qualified
 * name to pendingCall and, where a result is due and that call returns, gives back an empty, zero,
 * false or null one. Arguments are not read, and reference parameters stay as the caller left
 * them. The functions share no state here, so what a setter receives does not come back from a
 * getter. The comma operator puts both steps into one return statement: pendingCall runs first,
 * and the right operand becomes the result.
 */
#include "fundora/pending_call.h"
#include "os/crash.h"
#include "os/environment.h"
#include "os/font.h"
#include "os/input.h"
#include "os/ipc.h"
#include "os/library.h"
#include "os/machine.h"
#include "os/path.h"
#include "os/picture.h"
#include "os/printer.h"
#include "os/process.h"
#include "os/registry.h"
#include "os/text.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace os {
// onCrash and logFile are taken by value and destroyed when the call ends, so the callback is
// neither kept nor called.
void InstallCrashHandler(std::function<void(int code)> onCrash, std::string logFile) { pendingCall("os::InstallCrashHandler"); }
}  // namespace os
namespace os {
void AddCrashFile(std::string_view path) { pendingCall("os::AddCrashFile"); }
}  // namespace os
namespace os {
void ClearCrashFiles() { pendingCall("os::ClearCrashFiles"); }
}  // namespace os
namespace os {
std::string WriteCrashReport() { return pendingCall("os::WriteCrashReport"), std::string{}; }
}  // namespace os
namespace os {
void PrepareEnvironment() { pendingCall("os::PrepareEnvironment"); }
}  // namespace os
namespace os {
// An empty text also stands for a variable that is not set: OpenWithDesktop takes "" for both
// display variables as a machine without a desktop.
std::string GetEnv(std::string_view name) { return pendingCall("os::GetEnv"), std::string{}; }
}  // namespace os
namespace os {
// Nothing is stored, so environ, from which Start builds the environment of a new program, does
// not change.
void SetEnv(std::string_view name, std::string_view value) { pendingCall("os::SetEnv"); }
}  // namespace os
namespace os {
void UnsetEnv(std::string_view name) { pendingCall("os::UnsetEnv"); }
}  // namespace os
namespace os {
// PrintFile joins this result with "/" and the title: with "" here, the title "plan" gives
// "/plan.pdf".
std::string KnownFolder(Folder_e) { return pendingCall("os::KnownFolder"), std::string{}; }
}  // namespace os
namespace os {
std::string ExecutablePath() { return pendingCall("os::ExecutablePath"), std::string{}; }
}  // namespace os
namespace os {
std::string ModulePath(const void* function) { return pendingCall("os::ModulePath"), std::string{}; }
}  // namespace os
namespace os {
std::vector<std::string> FontFaces() { return pendingCall("os::FontFaces"), std::vector<std::string>{}; }
}  // namespace os
namespace os {
std::string FontFile(std::string_view face) { return pendingCall("os::FontFile"), std::string{}; }
}  // namespace os
namespace os {
void SetKeyState(int virtualKey, bool down) { pendingCall("os::SetKeyState"); }
}  // namespace os
namespace os {
// false reads as a key that is up, even straight after SetKeyState(key, true).
bool GetKeyState(int virtualKey) { return pendingCall("os::GetKeyState"), bool{}; }
}  // namespace os
namespace os {
// error is not written, so a caller that prints it after nullptr shows whatever it put there
// itself.
void* LoadModule(std::string_view name, std::string* error) { return pendingCall("os::LoadModule"), nullptr; }
}  // namespace os
namespace os {
void FreeModule(void* module) { pendingCall("os::FreeModule"); }
}  // namespace os
namespace os {
// Cups_s in printer.cpp fetches its function pointers through this. One nullptr is enough to make
// its loaded false, which leaves "PDF file" as the only printer.
void* FindFunction(void* module, const char* name) { return pendingCall("os::FindFunction"), nullptr; }
}  // namespace os
namespace os {
std::string FindModule(std::string_view name) { return pendingCall("os::FindModule"), std::string{}; }
}  // namespace os
namespace os {
Machine_s DescribeMachine() { return pendingCall("os::DescribeMachine"), Machine_s{}; }
}  // namespace os
namespace os {
uint64_t UsedMemory() { return pendingCall("os::UsedMemory"), uint64_t{}; }
}  // namespace os
namespace os {
void DebugOutput(std::string_view) { pendingCall("os::DebugOutput"); }
}  // namespace os
namespace os {
// CountProcesses returns 0 for an empty piece of path, so with this result it does not look
// through /proc.
std::string NativePath(std::string_view path) { return pendingCall("os::NativePath"), std::string{}; }
}  // namespace os
namespace os {
// The empty optional means that nothing exists under the name. findAsPath then returns "", and
// Start reports that there is no such program.
std::optional<std::string> FindPath(std::string_view path) { return pendingCall("os::FindPath"), std::optional<std::string>{}; }
}  // namespace os
namespace os {
std::string PathForWriting(std::string_view path) { return pendingCall("os::PathForWriting"), std::string{}; }
}  // namespace os
namespace os {
// nullptr looks like a failed open, so callers have to test it before they read, write or close.
FILE* Fopen(std::string_view path, const char* mode) { return pendingCall("os::Fopen"), nullptr; }
}  // namespace os
namespace os {
// After false the file is still under its old name, and the caller has to deal with it.
bool ReplaceFile(const std::string& from, const std::string& to) { return pendingCall("os::ReplaceFile"), bool{}; }
}  // namespace os
namespace os {
bool SyncFile(const std::string& path) { return pendingCall("os::SyncFile"), bool{}; }
}  // namespace os
namespace os {
// "" is the failure value that path.h names: no file was made, so there is none to delete.
std::string TemporaryFile(std::string_view prefix, std::string_view extension) { return pendingCall("os::TemporaryFile"), std::string{}; }
}  // namespace os
namespace os {
void RegisterCursor(CursorPicture_s) { pendingCall("os::RegisterCursor"); }
}  // namespace os
namespace os {
// nullptr comes back even for a kind that was just registered, so callers test the pointer before
// they use it.
const CursorPicture_s* GetCursor(int kind) { return pendingCall("os::GetCursor"), nullptr; }
}  // namespace os
namespace os {
void SetClipboardPicture(int width, int height, std::vector<uint8_t> rgb) { pendingCall("os::SetClipboardPicture"); }
}  // namespace os
namespace os {
// width, height and rgb are not touched; they count only after a result of true.
bool GetClipboardPicture(int& width, int& height, std::vector<uint8_t>& rgb) { return pendingCall("os::GetClipboardPicture"), bool{}; }
}  // namespace os
namespace os {
std::vector<Printer_s> ListPrinters() { return pendingCall("os::ListPrinters"), std::vector<Printer_s>{}; }
}  // namespace os
namespace os {
std::string DefaultPrinter() { return pendingCall("os::DefaultPrinter"), std::string{}; }
}  // namespace os
namespace os {
// The empty optional reads as an unknown printer, which is different from settings that hold their
// defaults (A4, one copy).
std::optional<PrinterSettings_s> GetSettings(std::string_view printer) {
    return pendingCall("os::GetSettings"), std::optional<PrinterSettings_s>{};
}
}  // namespace os
namespace os {
// The settings come back unchanged: a copies value of 0 stays 0.
bool Validate(PrinterSettings_s&) { return pendingCall("os::Validate"), bool{}; }
}  // namespace os
namespace os {
bool PrintFile(const PrinterSettings_s&, const std::string& pdfFile, std::string_view title) {
    return pendingCall("os::PrintFile"), bool{};
}
}  // namespace os
namespace os {
std::vector<std::string> SplitCommandLine(std::string_view) { return pendingCall("os::SplitCommandLine"), std::vector<std::string>{}; }
}  // namespace os
namespace os {
// An empty optional holds no Process_c, so there is no id to wait for and no destructor that would
// detach one.
std::optional<Process_c> Start(std::string_view program, std::vector<std::string> arguments, const StartOptions_s&) {
    return pendingCall("os::Start"), std::optional<Process_c>{};
}
}  // namespace os
namespace os {
std::string FindProgram(std::string_view program) { return pendingCall("os::FindProgram"), std::string{}; }
}  // namespace os
namespace os {
// 0 is also the answer when no process matches.
int CountProcesses(std::string_view pieceOfPath) { return pendingCall("os::CountProcesses"), int{}; }
}  // namespace os
namespace os {
bool OpenWithDesktop(std::string_view fileOrAddress) { return pendingCall("os::OpenWithDesktop"), bool{}; }
}  // namespace os
namespace os {
// The optional keeps a value that is absent apart from a stored 0; RegGetString does the same for
// a stored "".
std::optional<int> RegGetInt(int root, std::string_view key, std::string_view name) {
    return pendingCall("os::RegGetInt"), std::optional<int>{};
}
}  // namespace os
namespace os {
std::optional<std::string> RegGetString(int root, std::string_view key, std::string_view name) {
    return pendingCall("os::RegGetString"), std::optional<std::string>{};
}
}  // namespace os
namespace os {
bool RegSetInt(int root, std::string_view key, std::string_view name, int value) { return pendingCall("os::RegSetInt"), bool{}; }
}  // namespace os
namespace os {
bool RegSetString(int root, std::string_view key, std::string_view name, std::string_view value) {
    return pendingCall("os::RegSetString"), bool{};
}
}  // namespace os
namespace os {
bool RegDelete(int root, std::string_view key, std::string_view name) { return pendingCall("os::RegDelete"), bool{}; }
}  // namespace os
namespace os {
std::vector<std::string> RegKeys(int root, std::string_view key) { return pendingCall("os::RegKeys"), std::vector<std::string>{}; }
}  // namespace os
namespace os {
std::vector<std::string> RegNames(int root, std::string_view key) { return pendingCall("os::RegNames"), std::vector<std::string>{}; }
}  // namespace os
namespace os {
bool RegFlush() { return pendingCall("os::RegFlush"), bool{}; }
}  // namespace os
namespace os {
// The function object has no parameter name and is destroyed on return, so no later read asks it
// for a value.
void RegSetProvider(int root, std::string_view key, std::function<std::optional<std::string>(std::string_view name)>) {
    pendingCall("os::RegSetProvider");
}
}  // namespace os
namespace os {
std::string ToCodePage(std::string_view utf8, int codePage) { return pendingCall("os::ToCodePage"), std::string{}; }
}  // namespace os
namespace os {
std::string FromCodePage(std::string_view bytes, int codePage) { return pendingCall("os::FromCodePage"), std::string{}; }
}  // namespace os
namespace os {
// The Try forms can tell failure from an empty text by the empty optional; ToCodePage and
// FromCodePage return "" either way.
std::optional<std::string> TryToCodePage(std::string_view utf8, int codePage) {
    return pendingCall("os::TryToCodePage"), std::optional<std::string>{};
}
}  // namespace os
namespace os {
std::optional<std::string> TryFromCodePage(std::string_view bytes, int codePage) {
    return pendingCall("os::TryFromCodePage"), std::optional<std::string>{};
}
}  // namespace os
namespace os {
std::string ReadAsUtf8(std::string_view fileBytes, int codePage) { return pendingCall("os::ReadAsUtf8"), std::string{}; }
}  // namespace os
namespace os {
std::u16string ToUtf16(std::string_view utf8) { return pendingCall("os::ToUtf16"), std::u16string{}; }
}  // namespace os
namespace os {
std::string FromUtf16(std::u16string_view) { return pendingCall("os::FromUtf16"), std::string{}; }
}  // namespace os
namespace os {
bool IsUtf8(std::string_view) { return pendingCall("os::IsUtf8"), bool{}; }
}  // namespace os
namespace os {
// The id is dropped: GetThreadLocale returns 0 whatever was set before.
bool SetThreadLocale(int id) { return pendingCall("os::SetThreadLocale"), bool{}; }
}  // namespace os
namespace os {
int GetThreadLocale() { return pendingCall("os::GetThreadLocale"), int{}; }
}  // namespace os
namespace os {
std::string LocaleName(int id) { return pendingCall("os::LocaleName"), std::string{}; }
}  // namespace os
namespace os {
int AnsiCodePage() { return pendingCall("os::AnsiCodePage"), int{}; }
}  // namespace os
namespace os {
// 0 means equal. FindProgram tests for that before it cuts off four characters, so with this
// result "mytool" is also looked up as "my".
int CompareNoCase(std::string_view a, std::string_view b) { return pendingCall("os::CompareNoCase"), int{}; }
}  // namespace os
namespace os {
// Different texts all become "", so keys made with ToLower or ToUpper coincide.
std::string ToLower(std::string_view) { return pendingCall("os::ToLower"), std::string{}; }
}  // namespace os
namespace os {
std::string ToUpper(std::string_view) { return pendingCall("os::ToUpper"), std::string{}; }
}  // namespace os
