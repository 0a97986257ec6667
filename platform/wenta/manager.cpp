#include "wenta/manager.h"

#include <algorithm>

#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "wenta/content.h"
#include "wenta/engine.h"

namespace Wenta {

namespace {

class Manager_c final : public DtManager {
public:
    int SetSymbolPath(const char* folders) override { return symbolPath = folders ? folders : "", 0; }
    int SetLogCallback(int (*callback)(const char*)) override { return log = callback, 0; }

    DtTemplate* Load(const char* path) override {
        if (!path) return nullptr;
        const auto text = tools::LoadFile(path);
        std::string error;
        std::unique_ptr<Template_c> made = text ? Template_c::Read(*text, error) : nullptr;
        if (!made) {
            Log(std::string(path) + ':' + (text ? error : " cannot be read"));
            return nullptr;
        }
        static int last = 0;
        made->id = ++last;
        return templates.emplace_back(std::move(made)).get();
    }
    DtTemplate* GetById(int id) override {
        const auto found = std::ranges::find(templates, id, [](const auto& t) { return t->id; });
        return found == templates.end() ? nullptr : found->get();
    }
    int Release(DtTemplate* which) override {
        return std::erase_if(templates, [which](const auto& t) { return t.get() == which; }) ? 0 : 1;
    }
    int GetFileVersion(const char* path, double* version) override {
        const auto text = path ? tools::LoadFile(path) : std::nullopt;
        double found = 0;
        if (!text || !Template_c::ReadVersion(*text, found)) return 1;
        if (version) *version = found;
        return 0;
    }

private:
    void Log(const std::string& message) const {
        if (log)
            log(message.c_str());
        else
            logText(2, "Error: " + message + '\n');
    }
    std::string symbolPath;
    int (*log)(const char*) = nullptr;
    std::vector<std::unique_ptr<Template_c>> templates;
};

}  // namespace

DtManager* MakeManager() { return new Manager_c; }
void DeleteManager(DtManager* manager) { delete static_cast<Manager_c*>(manager); }

}  // namespace Wenta
