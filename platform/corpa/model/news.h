#pragma once

// What the packets of others have brought: who has made, changed or deleted what.

#include <map>
#include <memory>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "corpa/model/conflicts.h"
#include "corpa/store/journal.h"
#include "corpa/store/store.h"

namespace model {

struct News_s {
    int made = 0, changed = 0, deleted = 0;
    std::vector<Conflict_s> all{};               // the first thousand, but all grids: what Made, Changed or Deleted
    int dragged = 0;                             // objects that have only gone along with a grid: not among these
    std::vector<std::string> keptMarks{};        // of what others have changed and numbered: drawings and NC files show it as it was
    std::vector<std::string> issuedMarks{};      // here, for something else than what has come to have them
    std::vector<std::string> issuedElsewhere{};  // the same, by others
    std::vector<std::string> otherMarks{};       // of all objects, pieces of connections among them: "P/1 → P/2"
    int Count() const { return made + changed + deleted; }
};
News_s TakeNews();  // of all read-ins since the last call, each object once

class CommitsAreNews_c : public store::StoreListener_i {  // while one lives: an import of another model changes it like a read-in
public:
    explicit CommitsAreNews_c(std::string writer);  // by whom these changes are told to be
    ~CommitsAreNews_c() override;
    CommitsAreNews_c(const CommitsAreNews_c&) = delete;
    CommitsAreNews_c& operator=(const CommitsAreNews_c&) = delete;

private:
    void OnCommit(std::span<const store::Change_s>, store::Reason_e) override;
    const std::string writer;
};

class ChangesSoFar_c : public store::StoreListener_i {  // what becomes of parts while one lives, committed or not
public:
    ChangesSoFar_c();
    ~ChangesSoFar_c() override;
    ChangesSoFar_c(const ChangesSoFar_c&) = delete;
    ChangesSoFar_c& operator=(const ChangesSoFar_c&) = delete;
    News_s Get() const;  // changed ones alone, and who has done it is not told

private:
    void OnChange(const store::Change_s&) override;
    std::map<store::Guid_s, std::shared_ptr<store::Object_s>> before;  // null: it is new
};

// ---- For the library's own sources

struct Noticed_s {                        // in one read-in
    std::vector<store::Object_s> before;  // of what was changed or deleted, as it was here
    std::vector<store::Guid_s> made;
    std::set<std::string> dragged{};            // GUIDs
    std::map<std::string, Conflict_s> going{};  // what is about to be deleted, by its GUID: with its mark and its place
};
void TellNews(Noticed_s, const std::string& writer);

}  // namespace model
