/*
 * Plays a script, then tries out actions and dialogs from the state it leaves, and reports a line
 * for what each trial brought. Each trial runs in a forked copy of the process, so its changes in
 * memory, or its crash, end with the copy. Copies fork again for the dialogs and buttons they
 * find, which makes the tour a tree of processes that work one after the other. The disk is shared
 * by all of them: Files_c puts the folder back between actions, and seen.log carries from copy to
 * copy which dialogs had their visit.
 */
#include "tour.h"

#include <dlfcn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <functional>
#include <sstream>

#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "fenestra/commands.h"
#include "fenestra/frames.h"
#include "fenestra/inside/actions.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/rows.h"
#include "fenestra/inside/toolbars.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "presenter_qt/presenter.h"
#include "screen.h"
#include "shell/script/appl_drawing_summary.h"
#include "view/selection/selection_table.h"

using namespace fenestra;
namespace files = std::filesystem;

namespace {

constexpr const char* statusFields[] = {"status_text_1", "status_text_2", "status_text_3"};

class Files_c {  // below the home folder, as they were after the script
public:
    // Copies each file and notes the write time of the original, by which Restore later recognizes
    // a change. The copy throws if its target exists, so the folder must not bring a .kept with
    // files of an earlier tour.
    explicit Files_c(const std::string& folder) : folder(folder), kept(folder + "/.kept") {
        for (const files::path& file : All()) {
            files::create_directories((kept / file).parent_path());
            files::copy_file(this->folder / file, kept / file);
            times[file] = files::last_write_time(this->folder / file);
        }
    }
    // Works in two passes. The first names files that are new or have another write time, and
    // removes the new ones; the second writes back what was changed or deleted. Deleted files
    // return without being named in the answer.
    std::string Restore() const {  // answers what had changed
        std::string changed;
        for (const files::path& file : All()) {
            const auto before = times.find(file);
            if (before != times.end() && files::last_write_time(folder / file) == before->second) continue;
            // The length is tested before the name is added, so the text may end somewhat above
            // 200 characters.
            if (changed.size() < 200) changed += ' ' + file.filename().string();
            if (before == times.end()) files::remove(folder / file);
        }
        for (const auto& [file, time] : times) {
            std::error_code problem;
            if (files::exists(folder / file) && files::last_write_time(folder / file) == time) continue;
            files::create_directories((folder / file).parent_path(), problem);
            files::copy_file(kept / file, folder / file, files::copy_options::overwrite_existing, problem);
            // The copy would carry the present time, and the next Restore would take it for a
            // change again.
            files::last_write_time(folder / file, time, problem);
        }
        return changed;
    }

private:
    // Paths are relative to the folder, so that one path serves for the original and for its copy.
    // The logs and steps.txt are left out because they have to grow through the whole tour;
    // seen.log is among them and so outlives each Restore. The .kept folder must be skipped, or it
    // would be kept within itself.
    std::vector<files::path> All() const {
        std::vector<files::path> all;
        for (auto at = files::recursive_directory_iterator(folder); at != files::recursive_directory_iterator(); ++at) {
            const std::string name = at->path().filename();
            const bool isOfPrograms = at->path() == folder / "vorskgirdex";  // memory that running ones share
            if (at->path() == kept || name == ".pictures" || isOfPrograms)
                at.disable_recursion_pending();
            else if (at->is_regular_file() && !name.ends_with(".log") && !name.ends_with(".txt~") && name != "steps.txt" && name != "log")
                all.push_back(at->path().lexically_relative(folder));
        }
        return all;
    }
    const files::path folder, kept;
    std::map<files::path, files::file_time_type> times;
};

// What a user could notice of a step.
class Witness_c : Observer_i, model::store::StoreListener_i {
public:
    // Must be built before the step, since it holds the state that Tell compares with. The status
    // fields are emptied so that a text is noticed even if the step sets the same one again.
    Witness_c() : dialogs(openDialogs()), views(openViews()), drawing(applGetDrawingObjects()), selected(Selected()) {
        for (const char* field : statusFields) daf_setstatusbartext("main_frame", field, "");
        Attach(this);
        model::store::Db().AddListener(this);  // of all databases of the model
    }
    ~Witness_c() override {
        model::store::Db().RemoveListener(this);
        Detach(this);
    }
    std::string Tell() {
        std::string text;
        const auto add = [&](const char* what, const std::string& value) {
            if (!value.empty()) text += std::string(" | ") + what + ' ' + value;
        };
        add("asks", questions);
        // The same field counts as a prompt while a command is active and as a plain message
        // otherwise.
        for (const char* field : statusFields)
            if (const char* said = daf_getstatusbartext("main_frame", field)) add(das_getcommandname() ? "prompts" : "says", said);
        const std::vector<std::string> open = openDialogs();
        for (const std::string& dialog : open)
            if (!std::ranges::count(dialogs, dialog)) add("opens", dialog);
        for (const std::string& dialog : dialogs)
            if (!std::ranges::count(open, dialog)) add("closes", dialog);
        if (openViews() != views) add("views", std::to_string(openViews().size()));
        std::string kinds;
        for (const auto& [type, count] : changes) kinds += std::string(TypeName(type)) + '*' + std::to_string(count) + ' ';
        add("changes", kinds);
        if (applGetDrawingObjects() != drawing) add("changes", "the drawing");
        if (Selected() != selected) add("selects", std::to_string(Selected()));
        // Notices are the last resort: they are told only when nothing else was, with their number
        // and the latest of them.
        if (text.empty() && notices > 0) add("kit notices", std::to_string(notices) + ' ' + lastNotice);
        return text;
    }

private:
    static int Selected() { return selt_count_selected(false); }
    std::optional<int> OnQuestion(const Question_s& question) override {
        questions += '"' + question.title + ": " + question.message;
        for (const std::string& button : question.buttons) questions += " [" + button + ']';
        questions += '"';
        return {};
    }
    std::optional<std::string> OnFile(const FileRequest_s& request) override {
        questions += "for a file: " + request.title;
        return std::nullopt;
    }
    void OnObject(Change_e, int object, const char* attribute) override {
        const Object_s* changed = FindObject(object);
        // Actions and commands are passed over, so a step that merely switches some of them on or
        // off still counts as one without effect.
        if (!attribute || !changed || changed->Is("action") || changed->Is("command")) return;
        ++notices;
        lastNotice = *changed->cls + ' ' + changed->Name() + ' ' + attribute;
    }
    void OnValue(int object) override {
        if (const Object_s* changed = FindObject(object)) {
            ++notices;
            lastNotice = *changed->cls + ' ' + changed->Name() + " value";
        }
    }
    void OnFrame(FrameEvent_e event, const char* frame) override {
        if (event == FrameEvent_e::StatusText) return;
        ++notices;
        lastNotice = std::string("frame ") + frame + ' ' + std::to_string(int(event));
    }
    // Counts commits of any reason and views as well, unlike the session, which leaves both undo
    // and views out of its set.
    void OnCommit(std::span<const model::store::Change_s> all, model::store::Reason_e) override {
        for (const model::store::Change_s& change : all) ++changes[change.type];
    }

    const std::vector<std::string> dialogs, views;
    const std::string drawing;
    const int selected;
    std::string questions, lastNotice;
    std::map<int, int> changes;
    int notices = 0;
};

class Tour_c {
public:
    Tour_c(Session_c& session, FILE* report, bool isPictured)
        : session(session), report(report), isPictured(isPictured), kept(session.folder) {}

    // Runs visit in a fork and waits for its end, so the trials never overlap. The report is
    // flushed first, or both processes would write what is still in the buffer. A Failure_s
    // becomes a line of the report and the caller goes on with the next trial.
    void InCopy(const std::string& name, const std::function<void()>& visit) {
        std::fflush(report);
        const pid_t copy = fork();
        if (copy == 0) {
            // A pending alarm is not inherited through fork, so the copy needs one of its own.
            alarm(longestStep);
            try {
                TakeModel();
                visit();
            } catch (const Failure_s& failure) {
                Line(name, std::string(" | FAILED ") + failure.what());
            }
            std::fflush(report);
            logger::Flush();
            // The copy must not return, or it would go on with the caller's loop beside the
            // original. _exit also skips destructors and exit handlers, which would act on things
            // that belong to the original, too; that is why both logs are flushed by hand.
            _exit(0);
        }
        int status = 0;
        alarm(0);  // the copy has its own
        waitpid(copy, &status, 0);
        // The raw status in hex: 6 is an end by SIGABRT, 86 the same with a core dump, and 100 an
        // exit with code 1.
        if (status != 0) Line(name, " | ENDED with status " + tools::FormatText("%x", status));
    }
    // Line breaks in the text become blanks, so that a message of several lines stays one entry of
    // the report.
    void Line(const std::string& name, std::string text) {
        if (text.empty()) text = " | NOTHING";
        std::ranges::replace(text, '\n', ' ');
        std::fprintf(report, "%s%s\n", name.c_str(), text.c_str());
        std::fflush(report);
    }
    std::string Step(const Session_c::Words_t& words) {
        Witness_c witness;
        const bool isDone = session.Do(words);
        // Told begins with a colon of its own, so a refused step reads " | not done | tells: the
        // message", followed by what the witness saw.
        return (isDone ? "" : " | not done") + (session.Told().empty() ? "" : " | tells" + session.Told()) + witness.Tell();
    }

    // The selection is made in the copy, and label and state are read after it, because both may
    // depend on it. Files are put back once after all three selections, so the line about writing
    // speaks of them together.
    void Action(const std::string& action) {
        for (const char* selection : {"none", "one", "all"})
            InCopy(action + " [" + selection + ']', [&] {
                Select(selection);
                const Object_s* object = SearchRoot("action", action);
                const std::string label = ShownLabel(object->Text("LABEL"));
                const std::string name = action + " [" + selection + "] \"" + label + '"';
                if (!IsEntryEnabled(*object)) return Line(name, " | off");
                Line(name, Step({"action", action}));
            });
        if (const std::string changed = kept.Restore(); !changed.empty()) Line(action, " | writes" + changed);
    }

    // The action itself gets no line here; it only serves to reach dialogs. Those already open
    // before it are not counted as its own.
    void Dialogs(const std::string& action) {
        InCopy(action, [&] {
            Select("one");
            if (!IsEntryEnabled(*SearchRoot("action", action))) return;
            const auto before = openDialogs();
            session.Do({"action", action});
            VisitNew(before, action);
        });
        kept.Restore();
    }

    void Properties() {  // of one object of each kind, with its values
        model::store::Store_c& all = model::store::Db(model::store::DB_MODEL);
        std::set<std::pair<int, int>> kinds;
        for (const int id : all.Ids()) {
            const int type = all.Find(id)->type;
            const auto* part = all.Get<db_part_s>(id);
            // A kind is the type together with the part's kind, or with 0 for what is no part. Of
            // two parts of the same kind only the first is visited, as emplace refuses the second.
            if (!kinds.emplace(type, part ? part->kind : 0).second) continue;
            const std::string road = "properties of " + std::string(TypeName(type)) + ' ' + std::to_string(id);
            InCopy(road, [&] {
                session.Do({"objects", std::to_string(id)});
                const auto before = openDialogs();
                session.Do({"action", "acmd_display_selected_object_dialog"});
                VisitNew(before, road);
            });
        }
    }

private:
    static void TakeModel() {  // or the copy could not save it: the original has it open
        const std::string lock = db_get_full_modelname() + ".locked";
        std::vector<std::string> lines = tool_read_lines(lock);  // user, host, process, time
        if (lines.size() < 3) return;
        lines[2] = std::to_string(getpid());
        std::ofstream out(lock);
        for (const std::string& line : lines) out << line << '\n';
    }
    void Select(const std::string& selection) {
        if (selection == "none") session.Do({"action", "UnselectAll"});
        if (selection == "all") session.Do({"action", "SelectAll"});
        if (selection != "one") return;
        session.Do({"action", "SelectAll"});
        session.Do({"action", "UnselectAll"});
        // Each line is read as kind, id, x and y, and the first MARK is picked at its point: "MARK
        // 12 3.5 4" leads to a pick at 3.500000 4.000000. A drawing without a MARK leaves nothing
        // selected; the first part is taken only if there is no drawing at all.
        std::string drawing = applGetDrawingObjects();
        if (!drawing.empty()) {
            std::istringstream lines(drawing);
            std::string kind, id;
            double x, y;
            for (std::string line; std::getline(lines, line);)
                if (std::istringstream words(line); words >> kind >> id >> x >> y && kind == "MARK")
                    return void(session.Do({"pick", "View_10 window_1", std::to_string(x), std::to_string(y), "0"}));
        } else if (const auto parts = model::store::Db(1).Ids(DB_PART); !parts.empty()) {
            session.Do({"objects", std::to_string(*parts.begin())});
        }
    }
    // Asking also records: a second call with the same key answers false. The memory is a file
    // because what a copy learns is lost when it ends. Folders belong together if their stems
    // agree, as "model.1" and "model.2" both have "model"; the own folder is one of them.
    bool IsNew(const std::string& key) const {  // to this tour and to those beside it, "model.1", "model.2" ...
        const files::path own = session.folder;
        for (const auto& folder : files::directory_iterator(own.parent_path())) {
            if (folder.path().stem() != own.stem()) continue;
            std::ifstream seen(folder.path() / "seen.log");
            for (std::string line; std::getline(seen, line);)
                if (line == key) return false;
        }
        std::ofstream(own / "seen.log", std::ios::app) << key << '\n';
        return true;
    }
    // IsNew stands last in the condition because it records the dialog, and one that was open
    // before must not be marked as visited.
    void VisitNew(const std::vector<std::string>& before, const std::string& road) {
        for (const std::string& dialog : openDialogs())
            if (!std::ranges::count(before, dialog) && IsNew(dialog)) Visit(dialog, road);
    }
    void Visit(const std::string& dialog, const std::string& road) {
        // Names instead of pointers, since objects are good only until the next step.
        std::vector<std::string> buttons;
        for (const Object_s* button : objectsBelow(*FindDialog(dialog), [](const Object_s& object) { return object.Is("pushbutton"); }))
            buttons.push_back(button->Name());
        if (isPictured) {
            InCopy(dialog, [&] { SavePictures(dialog, road); });
            for (const std::string& button : buttons)
                InCopy(road + " > " + dialog + " > " + button, [&] {
                    const auto before = openDialogs();
                    session.Do({"push", dialog, button});
                    VisitNew(before, road + " > " + dialog + '.' + button);
                });
            return;
        }
        buttons.push_back("");  // the close box
        // One copy fills the dialog, and from it a further copy is forked for each button, so that
        // all buttons meet the same values. Two buttons and the close box make 4 * 3 = 12 presses,
        // or 3 if the dialog has no fields. New dialogs are followed only from the untouched one;
        // as IsNew admits each just once, the descent comes to an end.
        for (const std::string values : {"", "nonsense", "empty", "others"}) {
            if (!values.empty() && Fields(dialog).empty()) break;
            const std::string name = road + " > " + dialog + (values.empty() ? "" : " (" + values + ")");
            InCopy(name, [&] {
                if (!values.empty()) Fill(dialog, values);
                for (const std::string& button : buttons)
                    InCopy(name + " > " + button, [&] { Press(dialog, button, name, values.empty()); });
            });
        }
    }
    void Press(const std::string& dialog, const std::string& button, const std::string& road, bool isFollowed) {
        const auto before = openDialogs();
        Line(road + " > " + button,
             Step(button.empty() ? Session_c::Words_t{"close", dialog} : Session_c::Words_t{"push", dialog, button}));
        if (isFollowed) VisitNew(before, road + '.' + button);
    }
    // Runs in a copy of its own, so the presenter never starts in the process that goes on with
    // the buttons. No step follows that would set the alarm again, so the pictures may take their
    // time.
    void SavePictures(const std::string& dialog, const std::string& road) {
        alarm(0);
        void* presenter = dlopen("libvorskgirdex_presenter.so", RTLD_NOW);
        if (!presenter) throw Failure_s(dlerror());
        reinterpret_cast<decltype(&presenterStart)>(dlsym(presenter, "presenterStart"))(1);
        // Both folders are among those that Files_c skips, so pictures are neither reported as
        // written files nor removed by Restore.
        const files::path all = session.folder + "/.kept/pictures", own = session.folder + "/.pictures";
        reinterpret_cast<decltype(&presenterSavePictures)>(dlsym(presenter, "presenterSavePictures"))(all.c_str(), [](const char*) {});
        files::create_directories(own);
        int count = 0;
        for (const auto& picture : files::directory_iterator(all)) {  // of every open window
            const std::string name = picture.path().stem();
            // For a dialog "D" the stems "D" and "D-2" belong to it, but "D2" does not. The hyphen
            // keeps out dialogs whose names merely begin alike.
            if (name == dialog || name.starts_with(dialog + '-')) {
                files::rename(picture.path(), own / picture.path().filename());
                ++count;
            }
        }
        files::remove_all(all);
        Line(road + " > " + dialog, " | " + std::to_string(count) + " pictures");
    }
    // Answers ids, because the steps that fill one field may replace or remove others; Fill looks
    // each one up again and skips those that are gone.
    static std::vector<int> Fields(const std::string& dialog) {
        std::vector<int> fields;
        for (const Object_s* field : objectsBelow(*FindDialog(dialog), [](const Object_s& object) {
                 return object.Is("text") || object.Is("checkbutton") || object.Is("optionmenu") || HoldsRows(object);
             }))
            fields.push_back(field->id);
        return fields;
    }
    // With "empty" only text fields are touched. "nonsense" also goes to the first row of a list
    // or table, "others" to the last, which is row 5 of 5. A refused value gets no line in the
    // report but can be found in steps.txt.
    void Fill(const std::string& dialog, std::string_view how) {  // "nonsense", "empty", "others": each choice once, then the last one
        const std::string typed = how == "nonsense" ? "W%s;\"9-" : how == "others" ? "7" : "";
        for (const int id : Fields(dialog)) {
            Object_s* field = FindObject(id);
            if (!field) continue;
            const std::string name = field->Name();
            if (field->Is("text")) {
                session.Do({"set", dialog, name, typed});
            } else if (how == "others" && field->Is("checkbutton")) {
                session.Do({"set", dialog, name, "0"});
                session.Do({"set", dialog, name, "1"});
            } else if (how == "others" && field->Is("optionmenu")) {
                // All names are gathered before the first is set, as that step may already
                // invalidate the children.
                std::vector<std::string> items;
                for (const Object_s* item : field->children) items.push_back(item->Name().empty() ? item->Text("LABEL") : item->Name());
                for (const std::string& item : items) session.Do({"set", dialog, name, item});
            } else if (how != "empty" && HoldsRows(*field) && RowsOf(*field).Count() > 0) {
                FillRow(dialog, id, name, how == "others" ? RowsOf(*field).Count() : 1, typed);
            }
        }
    }
    // Selects the row first and then looks the field up again, for the step may have changed it.
    // Only a table has columns to type into; for other fields the selection is all.
    void FillRow(const std::string& dialog, int id, const std::string& name, size_t row, const std::string& typed) {
        session.Do({"select", dialog, name, std::to_string(row)});
        std::vector<std::string> columns;
        if (const Object_s* field = FindObject(id); field && field->Is("table"))
            for (const Object_s* column : ColumnsOf(*field)) columns.push_back(column->Name());
        for (const std::string& column : columns) session.Do({"cell", dialog, name, std::to_string(row), column, typed});
    }

    Session_c& session;
    FILE* report;
    const bool isPictured;
    Files_c kept;
};

}  // namespace

// The fixed answer makes the tour repeatable, where the dice would choose other buttons. A script
// line that could not be done is reported, and the tour goes on from the state reached.
void tour(Session_c& session, const std::string& script, const std::string& part, FILE* report) {
    session.fixedAnswer = 1;
    std::ifstream lines(script);
    for (std::string line; std::getline(lines, line);)
        if (!session.DoLine(line)) std::fprintf(report, "the script: not done: %s%s\n", line.c_str(), session.Told().c_str());

    // Splits the part at its first blank. "actions 2/4" gives the shard 2 of 4 and takes the
    // actions 2, 6, 10 and so on, counted from 0; "4/4" takes 0, 4, 8, since 4 % 4 is 0. Any other
    // rest is a piece of a name, and an empty one fits every action.
    const size_t blank = std::min(part.find(' '), part.size());
    const std::string rest = part.substr(std::min(blank + 1, part.size()));
    int shard = 0, shards = 1;
    const bool isShard = std::sscanf(rest.c_str(), "%d/%d", &shard, &shards) == 2;
    std::vector<std::string> actions;
    for (const Object_s* object : Root().children)
        if (object->Is("action") && object->Text("CALLBACK") != "acmd_exit_program") actions.push_back(object->Name());
    // The shards run in separate processes and share out the actions by index, so all of them need
    // the same order.
    std::ranges::sort(actions);
    // Built only now, because its Files_c has to keep the files as the script left them.
    Tour_c visitor(session, report, part.starts_with("pictures"));
    // The objects are not divided among the shards, so the first one takes them all.
    if (part.starts_with("pictures") && (shard == 1 || rest == "Properties")) visitor.Properties();
    for (size_t i = 0; i < actions.size(); ++i) {
        if (isShard ? i % shards != size_t(shard) % shards : actions[i].find(rest) == std::string::npos) continue;
        part.starts_with("actions") ? visitor.Action(actions[i]) : visitor.Dialogs(actions[i]);
    }
    // Otherwise the alarm of the last step could still go off after the tour.
    alarm(0);
}
