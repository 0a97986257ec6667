/*
 * Loads template files, parses them and hands out plain pointers to layouts that it keeps owning.
 * Released layouts move to a small store, and a later load whose file has the same text takes one
 * back instead of parsing again. The file is read on every load, so an edited file no longer
 * matches its old layout.
 */
#include "wenta/manager.h"

#include <algorithm>
#include <optional>

#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "os/text.h"
#include "wenta/content.h"
#include "wenta/engine.h"

namespace Wenta {

namespace {

std::optional<std::string> textOf(const char* path) {  // editors save them in the code page, too
    const std::optional<std::string> bytes = tools::LoadFile(path);
    return bytes ? std::optional(os::ReadAsUtf8(*bytes, os::AnsiCodePage())) : std::nullopt;
}

class Manager_c final : public DtManager {
public:
    int SetSymbolPath(const char* folders) override {
        symbolPath = folders ? folders : "";
        return 0;
    }
    int SetLogCallback(int (*callback)(const char*)) override {
        log = callback;
        return 0;
    }

    DtTemplate* Load(const char* path) override {
        if (!path) return nullptr;
        const auto text = textOf(path);
        std::string error;
        std::unique_ptr<Template_c> made = text ? TakeReleased(*text) : nullptr;
        if (text && !made) made = Template_c::Read(*text, error);
        if (!made) {
            Log(std::string(path) + ':' + (text ? error : " cannot be read"));
            return nullptr;
        }
        static int last = 0;
        // A layout taken back gets a new number, too. The counter is static, so several managers
        // share one sequence.
        made->id = ++last;
        // The vector may move its entries when it grows, but the layout stays where it is on the
        // heap, so pointers handed out before remain valid.
        return templates.emplace_back(*text, std::move(made)).layout.get();
    }
    DtTemplate* GetById(int id) override {
        const auto found = std::ranges::find(templates, id, [](const Loaded_s& t) { return t.layout->id; });
        return found == templates.end() ? nullptr : found->layout.get();
    }
    int Release(DtTemplate* which) override {
        const auto found = std::ranges::find(templates, which, [](const Loaded_s& t) { return t.layout.get(); });
        if (found == templates.end()) return 1;
        released.push_back(std::move(*found));
        templates.erase(found);
        constexpr size_t most = 16;
        // The oldest one goes first, and is destroyed.
        if (released.size() > most) released.erase(released.begin());
        return 0;
    }
    int GetFileVersion(const char* path, double* version) override {
        const auto text = path ? textOf(path) : std::nullopt;
        double found = 0;
        // The caller may pass a null version just to learn whether the file has one.
        if (!text || !Template_c::ReadVersion(*text, found)) return 1;
        if (version) *version = found;
        return 0;
    }

private:
    struct Loaded_s {
        std::string text;  // of its file
        std::unique_ptr<Template_c> layout;
    };

    // Each drawing loads the same few templates again.
    std::unique_ptr<Template_c> TakeReleased(const std::string& text) {
        const auto found = std::ranges::find(released, text, &Loaded_s::text);
        if (found == released.end()) return nullptr;
        std::unique_ptr<Template_c> layout = std::move(found->layout);
        released.erase(found);
        // Clears what the last user left behind. The handler has to be set again before a run,
        // which is refused without one.
        layout->handler = nullptr;
        layout->rowInPage = 0;
        layout->laidOutHeight = 0;
        layout->ResetRows();
        layout->ResetLayout();
        return layout;
    }

    void Log(const std::string& message) const {
        if (log)
            log(message.c_str());
        else
            logText(2, "Error: " + message + '\n');
    }
    std::string symbolPath;
    int (*log)(const char*) = nullptr;
    std::vector<Loaded_s> templates, released;
};

}  // namespace

DtManager* MakeManager() { return new Manager_c; }
// DtManager's destructor is protected, so deletion goes through the class that was made.
void DeleteManager(DtManager* manager) { delete static_cast<Manager_c*>(manager); }

}  // namespace Wenta
