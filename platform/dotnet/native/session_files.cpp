/*
 * Copies files of a model aside before they change and can put them back. Open picks the model
 * folder and reads the list an earlier session left there; Keep and Renew add to the copies and
 * write the list anew; Restore copies everything back and then clears. The handlers at the end
 * share one session object, and Keep refuses every path until Open has set a folder.
 */
#include "dotnet/native/session_files.h"

#include <algorithm>
#include <filesystem>
#include <nlohmann/json.hpp>
#include <system_error>

#include "fundora/file.h"
#include "fundora/json.h"
#include "fundora/log.h"
#include "os/inside.h"
#include "os/new_file.h"
#include "os/path.h"

namespace dotnet {
namespace {

namespace fs = std::filesystem;

struct Item_s {
    std::string path;  // below the model folder
    std::string copy;  // in the session folder; "" = the file did not exist
};

class SessionFiles_c {
public:
    bool Open(const std::string& modelFolder) {
        *this = {};
        std::error_code error;
        // Links are resolved here and in Relative alike, because the two paths are later compared
        // as text only.
        const fs::path folder = fs::canonical(os::FindPath(modelFolder).value_or(modelFolder), error);
        if (error || !fs::is_directory(folder)) return false;
        model = folder;
        if (!fs::exists(List())) return true;
        const nlohmann::json read = tools::TryReadJson(List().string());
        const auto isItem = [](const nlohmann::json& row) {
            return row.is_object() && row.value("path", nlohmann::json()).is_string() && row.value("copy", nlohmann::json()).is_string();
        };
        // One malformed row rejects the whole list, before any item is taken from it.
        if (!read.is_array() || !std::ranges::all_of(read, isItem)) {
            logPrintf(2, "Error: %s is damaged, the files of that session stay as they are\n", List().c_str());
            return false;
        }
        for (const auto& row : read) {
            Item_s item{row["path"], row["copy"]};
            // A row counts only if its path stays below the model and its copy is a bare file
            // name. The empty copy of a file that did not exist passes that test as well.
            const bool isOurs = IsInside(item.path) && fs::path(item.copy).filename() == item.copy &&
                                os::LiesInside(model, model / item.path) && os::LiesInside(model, Folder() / item.copy);
            if (isOurs) items.push_back(std::move(item));
        }
        return true;
    }

    // Called before the file is overwritten or deleted. The first state counts.
    bool Keep(const std::string& path) {
        const std::string relative = Relative(path);
        if (relative.empty()) return false;
        for (const Item_s& item : items)
            if (item.path == relative) return true;
        Item_s item{relative, ""};
        std::error_code error;
        fs::create_directories(Folder(), error);
        if (fs::exists(model / relative)) {
            // With two items in the list the next copy is named "3". A file that does not exist
            // keeps the empty name, which makes Restore delete it.
            item.copy = std::to_string(items.size() + 1);
            // The copy is made before the list is written, so that the list does not name a copy
            // that failed.
            if (!os::CopyFile(model / relative, Folder() / item.copy)) return false;
        }
        items.push_back(std::move(item));
        return Write();
    }

    // Called after the user has saved the file by itself: from now on that is the state that comes back.
    bool Renew(const std::string& path) {
        // A file that was not kept has nothing to renew, which counts as success.
        const auto item = std::ranges::find(items, Relative(path), &Item_s::path);
        if (item == items.end()) return true;
        // Also gives a name to an item that had none: the file is now part of the saved state, so
        // Restore must copy it back and no longer delete it.
        item->copy = std::to_string(item - items.begin() + 1);
        return os::CopyFile(model / item->path, Folder() / item->copy) && Write();
    }

    bool Restore() {
        bool isComplete = true;
        for (const Item_s& item : items) {
            const fs::path target = model / item.path;
            std::error_code error;
            // Removing a file that is already gone sets no error.
            if (item.copy.empty())
                fs::remove(target, error);
            else if (!os::CopyFile(Folder() / item.copy, target))
                error = std::make_error_code(std::errc::io_error);
            if (!error) continue;
            logPrintf(2, "Error: %s could not be restored\n", target.c_str());
            isComplete = false;
        }
        return isComplete && Clear();  // what could not be restored is tried again next time
    }

    bool Clear() {
        items.clear();
        std::error_code error;
        // Without a model, Folder() would be a ".session" below the working directory.
        if (!model.empty()) fs::remove_all(Folder(), error);
        return !error;
    }

private:
    fs::path Folder() const { return model / ".session"; }
    fs::path List() const { return Folder() / "items.json"; }

    // Looks at the text of the path alone. Only the first part is compared with ".session", so
    // that the copies themselves cannot be kept as items.
    static bool IsInside(const fs::path& relative) {
        const auto leadsOut = [](const fs::path& part) { return part == ".." || part == "."; };
        return !relative.empty() && relative.is_relative() && *relative.begin() != ".session" && std::ranges::none_of(relative, leadsOut);
    }

    std::string Relative(const std::string& path) const {  // empty: no file of the model
        if (model.empty()) return {};
        std::error_code error;
        // The weak form also accepts a file that does not exist yet. A path outside the model
        // comes out with a leading ".." and the model folder itself as ".", and IsInside rejects
        // both.
        const fs::path file = fs::weakly_canonical(os::FindPath(path).value_or(os::NativePath(path)), error);
        const std::string relative = file.lexically_relative(model).string();
        return !error && IsInside(relative) ? relative : std::string();
    }

    bool Write() const {
        auto rows = nlohmann::json::array();
        for (const Item_s& item : items) rows.push_back({{"path", item.path}, {"copy", item.copy}});
        // With `replace`, invalid UTF-8 in a path is written as a replacement character, where
        // dump would otherwise throw.
        return tools::SaveFile(List().string(), rows.dump(1, ' ', false, nlohmann::json::error_handler_t::replace));
    }

    fs::path model;
    std::vector<Item_s> items;
};

SessionFiles_c& Session() {
    static SessionFiles_c session;
    return session;
}

int Done(bool success) { return success ? 0 : 8; }

}  // namespace

void AddSessionFileHandlers(const std::function<void(std::string_view path, Handler_t)>& add) {
    add("SessionFileRestore.Initialize", [](const Call_s& call) { return Done(Session().Open(call.parameter)); });
    add("SessionFileRestore.AddItem", [](const Call_s& call) { return Done(Session().Keep(call.parameter)); });
    add("SessionFileRestore.RenewItem", [](const Call_s& call) { return Done(Session().Renew(call.parameter)); });
    // Open has to come first: it reads from the disk the list that Restore works through.
    add("SessionFileRestore.Rollback", [](const Call_s& call) { return Done(Session().Open(call.parameter) && Session().Restore()); });
    add("SessionFileRestore.ClearAll", [](const Call_s&) { return Done(Session().Clear()); });
    // A session that ends without a save is rolled back when the model is opened again.
    add("SessionFileRestore.Disconnect", [](const Call_s&) {
        // Forgets the session in memory only; the folder with the copies stays for the next Open.
        Session() = {};
        return 0;
    });
}

}  // namespace dotnet
