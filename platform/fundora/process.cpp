#include "fundora/process.h"

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <vector>

#include "fundora/cancel.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "os/environment.h"
#include "os/input.h"
#include "os/path.h"
#include "os/process.h"
#include "os/text.h"

namespace {

ShellHandle_t start(std::string_view program, std::vector<std::string> arguments, std::string_view folder) {
    auto process = os::Start(program, std::move(arguments), {.folder = std::string(folder)});
    if (!process) return {};
    return {true, std::make_shared<os::Process_c>(std::move(*process))};
}

std::string unquoted(std::string_view text) {
    text = tools::Trimmed(text);
    const bool quoted = text.size() > 1 && text.front() == '"' && text.back() == '"';
    return std::string(quoted ? text.substr(1, text.size() - 2) : text);
}

// Openers show most files, but start these.
bool isStartedByDesktops(const std::filesystem::path& file) {
    constexpr std::string_view endings[] = {".desktop", ".appimage", ".run", ".sh",  ".bash", ".py",  ".pl",  ".rb",  ".jar", ".jnlp",
                                            ".exe",     ".com",      ".bat", ".cmd", ".msi",  ".ps1", ".vbs", ".scr", ".deb", ".rpm"};
    std::error_code error;
    const std::filesystem::path behindLinks = std::filesystem::canonical(file, error);
    const auto isOneOf = [&](const std::filesystem::path& path) {
        return std::ranges::count(endings, os::ToLower(path.extension().string())) > 0;
    };
    return !std::filesystem::is_directory(file, error) && (isOneOf(file) || isOneOf(behindLinks));
}

bool isAddress(std::string_view text) {  // not a path with "://" in it, nor one behind "file:"
    const std::string scheme = os::ToLower(text.substr(0, text.find(':')));
    const bool isWord = !scheme.empty() && std::ranges::all_of(scheme, [](unsigned char c) { return std::isalnum(c) != 0; });
    return scheme == "mailto" || (isWord && scheme != "file" && text.substr(scheme.size()).starts_with("://"));
}

std::string base64(std::string_view bytes, size_t lineLength) {
    constexpr const char* letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    std::string out;
    for (size_t i = 0; i < bytes.size(); i += 3) {
        unsigned group = 0;
        for (size_t k = 0; k < 3; ++k) group = group << 8 | (i + k < bytes.size() ? static_cast<unsigned char>(bytes[i + k]) : 0);
        for (size_t k = 0; k < 4; ++k) out += i + k > bytes.size() ? '=' : letters[group >> 6 * (3 - k) & 63];
        if (lineLength && (i / 3 + 1) * 4 % lineLength == 0) out += "\r\n";
    }
    return out;
}

std::string oneLine(std::string_view text) {  // what goes into a header must not begin another one
    std::string line(text);
    std::ranges::replace_if(
        line, [](char c) { return c == '\r' || c == '\n'; }, ' ');
    return line;
}

std::string mailText(std::string_view subject, std::string_view body, std::string_view attachment, std::string_view recipient) {
    const std::string boundary = "=_vorskgirdex_part";
    std::string mail = "To: " + oneLine(recipient) + "\r\nSubject: =?UTF-8?B?" + base64(subject, 0) + "?=\r\nMIME-Version: 1.0\r\n" +
                       "Content-Type: multipart/mixed; boundary=\"" + boundary + "\"\r\n\r\n--" + boundary +
                       "\r\nContent-Type: text/plain; charset=UTF-8\r\nContent-Transfer-Encoding: base64\r\n\r\n" + base64(body, 76) +
                       "\r\n";
    if (const auto file = attachment.empty() ? std::nullopt : tools::LoadFile(attachment))
        mail += "--" + boundary + "\r\nContent-Type: application/octet-stream\r\nContent-Transfer-Encoding: base64\r\n" +
                "Content-Disposition: attachment; filename=\"" + oneLine(tools::GetFileName(attachment)) + "\"\r\n\r\n" +
                base64(*file, 76) + "\r\n";
    return mail + "--" + boundary + "--\r\n";
}

}  // namespace

bool tools::OpenDocument(std::string_view fileOrAddress) {
    const std::string target = unquoted(fileOrAddress);
    if (isAddress(target)) return os::OpenWithDesktop(target);
    const auto document = os::FindPath(target);
    if (!document || target.empty()) {
        logText(2, "Error: there is nothing to open: " + target + "\n");
        return false;
    }
    if (isStartedByDesktops(*document)) {
        logText(2, "Error: it is a program, and is not opened as a document: " + target + "\n");
        return false;
    }
    return os::OpenWithDesktop(std::filesystem::absolute(*document).string());
}

ShellHandle_t tools::StartProgram(std::string_view program, std::string_view parameters, std::string_view folder) {
    return start(unquoted(program), os::SplitCommandLine(parameters), folder);
}

std::string tools::ExpandVariables(std::string_view text, const std::function<std::string(const std::string&)>& lookup) {
    std::string out;
    for (size_t at = 0; at < text.size();) {
        const size_t begin = text.find('%', at), end = begin == std::string_view::npos ? begin : text.find('%', begin + 1);
        if (end == std::string_view::npos) return out.append(text.substr(at));
        const std::string name(text.substr(begin + 1, end - begin - 1));
        const std::string value = name.empty() ? "" : lookup ? lookup(name) : os::GetEnv(name);
        out.append(text.substr(at, begin - at));
        if (value.empty()) {
            out.append(text.substr(begin, end - begin));  // the second sign may begin a name
            at = end;
        } else {
            out += value;
            at = end + 1;
        }
    }
    return out;
}

bool tools::is_valid_shell(const ShellHandle_t& handle) { return handle.started; }

bool tools::kill_process(ShellHandle_t& handle) { return handle.process && handle.process->Stop(); }

ShellHandle_t tools::start_panora_process(std::string_view program, std::string_view commandLine) {
    return start(unquoted(program), os::SplitCommandLine(commandLine), {});
}

bool tools::LaunchAppAndWait(std::string_view commandLine, std::string_view, bool, int* exitCode) {
    std::vector<std::string> words = os::SplitCommandLine(commandLine);
    if (words.empty()) return false;
    const std::string program = words.front();
    words.erase(words.begin());
    auto process = os::Start(program, std::move(words));
    if (!process) return false;
    std::optional<int> code;
    while (!(code = process->Wait(100)))  // an open cancel dialog stays alive, and ends the program
        if (cncl_cancel_pressed()) process->Stop();
    if (exitCode) *exitCode = *code;
    return *code == 0;
}

bool tools::getasynckeystate(int virtualKey, int) { return os::GetKeyState(virtualKey); }
bool tools::IsRemoteSession() { return false; }

bool tools::MailTo(std::string_view subject, std::string_view body, std::string_view attachment, std::string_view recipient) {
    const bool display = !os::GetEnv("DISPLAY").empty() || !os::GetEnv("WAYLAND_DISPLAY").empty();
    if (display && !os::FindProgram("xdg-email").empty()) {
        std::vector<std::string> words = {"--utf8", "--subject", std::string(subject), "--body", std::string(body)};
        if (!attachment.empty())
            words.insert(words.end(), {"--attach", std::filesystem::absolute(os::FindPath(attachment).value_or("")).string()});
        if (!recipient.empty()) words.push_back("mailto:" + std::string(recipient));
        if (auto mailer = os::Start("xdg-email", words); mailer && mailer->Wait(10000) == 0) return true;
    }
    const std::string file = tool_create_unique_filename(tool_create_full_filename(logger::GetLogFolder(), "mail_"), ".eml", 4);
    const bool kept = !file.empty() && SaveFile(file, mailText(subject, body, attachment, recipient));
    logText(2, kept ? "Warning: no mail program; the mail is kept as " + file + "\n" : "Error: the mail could be neither sent nor kept\n");
    return false;
}
