// Three users work in one model, each in his own copy, and exchange their changes whenever they like. When all have read in everything, all
// copies tell the same.

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <random>
#include <set>
#include <sstream>

#include "corpa/model/callbacks.h"
#include "corpa/model/conflicts.h"
#include "corpa/model/dump.h"
#include "corpa/model/numbering.h"
#include "corpa/model/shared_marks.h"
#include "corpa/objects/assemblies.h"
#include "corpa/objects/rules.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/service_records.h"
#include "platform/corpa/open_model.h"

using namespace model;

namespace {

// The numbering run and the settling of marks after a read-in both take their settings here, so
// the two go by the same rules.
numbering::Settings_s numberingSettings() {
    numbering::Settings_s settings;
    settings.renumber = 1;
    return settings;
}

struct Application_s : ModelCB_i {
    int ExecuteJoint(db_joint_c_tag& joint) override {  // a plate at the end of the girder
        if (joint.secondaries.empty()) return 0;  // others have deleted it
        const auto* girder = store::Db().Get<db_part_s>(joint.secondaries[0]);
        const auto* end = store::Db().Get<db_point_s>(girder->start);
        db_part_s plate;
        // The plate follows the girder as it stands at this moment: HEA400 gives PL20, another
        // profile PL10. A changed profile therefore changes what the next run of the joint makes.
        plate.profile = girder->profile == "HEA400" ? "PL20" : "PL10";
        plate.material = "S235JR";
        plate.partNumber = {"E", 1};
        // The corners start from the girder's start point, here called end, and span 200 by 200 in
        // a plane of constant x.
        const auto at = [&](double y, double z) { return Vector_c{end->p.x, end->p.y + y, end->p.z + z}; };
        return Model_i::Get()->CreatePlate(plate, {at(0, 0), at(200, 0), at(200, 200), at(0, 200)}) > 0;
    }
};

// Plays three users with one generator and one open store: Open switches to a user's file, and the
// other methods then work on whatever model is open. Packets are numbered files that all three
// share, and known holds how many of them each user has dealt with. The model is held by reference
// and must outlive the office.
class Office_c {
public:
    Office_c(const OpenModel& m, unsigned seed) : m(m), random(seed) {
        for (int i = 0; i < 6; ++i) AddBeam();
        addPhase(2);
        for (size_t user = 0; user < copies.size(); ++user) copies[user] = user ? m.folder + "/" + std::to_string(user) + ".db1" : m.path;
        number();
        m->CommitChanges();
        // The copies below are taken from the disk, so sharing has to be started and the model
        // saved first. Otherwise the three users would not begin with the same shared state.
        EXPECT_TRUE(m->CreateSharingHandler()->Start("service") && saveModel());
        for (size_t user = 1; user < copies.size(); ++user) std::filesystem::copy_file(m.path, copies[user]);
    }

    // Whether a user reads in or writes out is left to chance, so packets pile up and users go on
    // working in stale copies. The save ends each step because the next Open may turn to another
    // file.
    void Work(int steps) {
        for (int step = 0; step < steps; ++step) {
            Open(Any(copies.size()));
            for (size_t deeds = 1 + Any(4); deeds > 0; --deeds) Deed();
            if (Any(2)) ReadIn();
            if (Any(3) == 0) number();
            if (Any(2)) WriteOut();
            EXPECT_TRUE(saveModel());
        }
    }

    bool Settle() {  // false: somebody always has something new
        // Counts the turns in a row that wrote nothing. A written packet sets it back to 0, since
        // the other two must still read it. If turns 0 and 1 write and turns 2, 3 and 4 do not,
        // the loop ends with quiet at 3. Twelve turns give each user four chances.
        size_t quiet = 0;
        for (size_t turn = 0; turn < 12 && quiet < copies.size(); ++turn) {
            Open(turn % copies.size());
            ReadIn();
            quiet = WriteOut() ? 0 : quiet + 1;
            EXPECT_TRUE(saveModel());
        }
        return quiet >= copies.size();
    }

    std::set<std::string> Tell(size_t user) {
        Open(user);
        // A set makes the comparison independent of the order of rows in a copy. Numbering series,
        // views and windows are left out, so they may differ between users.
        std::set<std::string> lines;
        std::istringstream text(dumpOf(store::Db()));
        for (std::string line; std::getline(text, line);)
            if (line.find(" NUMBERING_SERIES ") == line.npos && line.find(" VIEW ") == line.npos && line.find(" WINDOW ") == line.npos)
                lines.insert(line);
        return lines;
    }

    std::string TwoOfOneMark() {  // empty: each mark stands for one part
        std::map<std::string, std::string> known;
        for (const int id : store::Db().Ids(DB_PART)) {
            Position_s position;
            if (!m->IsNumbered(id) || !m->GetPosition(id, position)) continue;
            const auto* part = store::Db().Get<db_part_s>(id);
            // For a mark already known, emplace keeps the earlier entry. If a HEA200 and then a
            // HEA300 carry the same mark, the entry still tells of the HEA200 and the comparison
            // below finds the difference. Parts without a number or position were skipped above.
            const auto [entry, isNew] = known.emplace(position.text, part->profile + part->material + part->name);
            if (entry->second != part->profile + part->material + part->name)
                return position.text + ": " + entry->second + " and " + part->profile + part->material + part->name;
        }
        return {};
    }

    std::string Log() const { return log.str(); }

private:
    // The bound must be at least 1, because 0 - 1 would wrap round to the largest size_t. Choices
    // are drawn from the one seeded generator, so an added or removed draw changes the rest of a
    // seed's run.
    size_t Any(size_t below) { return std::uniform_int_distribution<size_t>(0, below - 1)(random); }
    const char* Any(std::initializer_list<const char*> words) { return words.begin()[Any(words.size())]; }
    int AnyOf(int type) {
        const Ids_t ids = store::Db().Ids(type);
        return ids.empty() ? 0 : ids[Any(ids.size())];
    }

    void Open(size_t user) {
        EXPECT_TRUE(openModel(copies[user]));
        now = user;
    }

    std::string Packet(size_t number) const { return m.folder + "/packet" + std::to_string(number); }

    void ReadIn() {
        // known[now] is both the count of packets dealt with and the number of the next one, so
        // packets are read in the order they were written. Each is committed and its marks settled
        // before the next is opened.
        for (; known[now] < packets; ++known[now]) {
            log << now << " reads " << known[now] << "\n";
            const auto sharing = m->CreateSharingHandler();
            sharing->PrepareReadIn();
            const bool isRead = sharing->ReadIn(1, Packet(known[now])).success;
            EXPECT_TRUE(isRead);
            m->CommitChanges();
            sharing->CommitReadIn(isRead);
            SettleMarks(numberingSettings());
        }
    }

    bool WriteOut() {
        // A user with unread packets may not write. This also ensures that known[now] equals
        // packets below, so that stepping past his own new packet skips nobody else's.
        if (known[now] < packets) return false;
        m->CommitChanges();
        const auto sharing = m->CreateSharingHandler();
        // This first call names no file and only shows what there would be to send. If no item has
        // a status, no packet is made; without this check Settle would never see a quiet turn.
        const SharingResult_s found = sharing->WriteOut(0);
        if (std::ranges::none_of(found.items, &common::SharingItem_s::status)) return false;
        EXPECT_TRUE(sharing->WriteOut(1, Packet(packets)).success && sharing->CommitWriteOut(1, true, Packet(packets)).success);
        log << now << " writes " << packets << "\n";
        // With two packets so far, numbers 0 and 1, the new one is number 2 and both counts become
        // 3. The writer therefore never reads his own packet back.
        known[now] = ++packets;
        return true;
    }

    static void number() {
        numbering::Settings_s settings = numberingSettings();
        Model_i::Get()->CreateNumberer()->Run(settings, {}, Model_i::Get()->GetNumberingDatabase()->Lock(), nullptr);
        Model_i::Get()->CommitChanges();
    }

    static void addPhase(int number) {
        db_phase_c_tag phase;
        phase.number = number;
        phase.name = "Phase " + std::to_string(number);
        store::Db().Insert(phase);
    }

    // Gives a new phase a number that is free in this copy only. Two users whose highest is 2 can
    // both add phase 3 before they exchange, and the read-in has to cope with that.
    static int HighestPhase() {
        int highest = 0;
        for (const int id : store::Db().Ids(DB_PHASE)) highest = std::max(highest, store::Db().Get<db_phase_c_tag>(id)->number);
        return highest;
    }

    int AddBeam() {
        db_part_s part;
        part.profile = Any({"HEA200", "HEA300", "HEA400"});
        part.material = "S235JR";
        part.partNumber = {"P", 1};
        part.assemblyNumber = {"A", 1};
        const double y = double(Any(20)) * 500;
        return m->CreateBeam(part, {0, y, 0}, {1000.0 + double(Any(5)) * 1000, y, 0});
    }

    // The change is made to a copy of the record and reaches the store through objects::Update. A
    // part that is not there gives false, which the log shows as refused.
    template <class Change>
    bool ChangePart(int id, Change change) {
        db_part_s part;
        if (!store::Db().Read(id, part)) return false;
        change(part);
        return objects::Update(part);
    }

    void Deed() {
        const int part = AnyOf(DB_PART), other = AnyOf(DB_PART);
        const size_t kind = Any(20);
        const auto nameOf = [](int id) { return id ? store::Db().Find(id)->guid.Text().substr(0, 4) : "-"; };
        log << now << " " << kind << " " << nameOf(part) << " " << nameOf(other);
        bool isDone = true;
        // Without a part to work on, any kind turns into adding a beam, so a model that has been
        // emptied fills again. Both draws may give the same part, which is why cases with two
        // parts ask for part != other. The log line shows the kind drawn, even when a beam is
        // added instead.
        switch (part && other ? kind : 0) {
            case 0:
            case 1: isDone = AddBeam(); break;
            case 2: isDone = ChangePart(part, [&](db_part_s& one) { one.profile = Any({"HEA200", "HEA300", "HEA400"}); }); break;
            case 3: isDone = ChangePart(part, [&](db_part_s& one) { one.name = Any({"COLUMN", "GIRDER", "BRACE"}); }); break;
            case 4: isDone = ChangePart(part, [&](db_part_s& one) { one.finish = Any({"red", "zinc"}); }); break;
            case 5: isDone = store::Db().SetAttribute(part, Any({"HEAT", "TRUCK"}), store::Value_t(int(Any(100)))); break;
            case 6: isDone = m->MoveObjects({part}, {0, 0, double(Any(5)) * 100}); break;
            case 7:
                if (const auto* one = store::Db().Get<db_part_s>(part))
                    isDone = objects::PlacePoint(one->end, {5000.0 + double(Any(5)) * 100, 0, 0});
                break;
            case 8: isDone = m->DeleteObject(part); break;
            case 9:
            case 10: {
                db_weld_s weld;
                weld.shop = weld.connectAssemblies = 1;
                isDone = part != other && m->CreateWeld(weld, part, other);
                break;
            }
            case 11: {
                db_bolt_s bolts;
                bolts.size = 20;
                bolts.standard = "7990";
                bolts.connectAssemblies = int(Any(2));
                isDone = part != other && m->CreateBolts(bolts, {part, other}, {100, 0, 0}, {300, 0, 0});
                break;
            }
            case 12: isDone = part != other && m->AttachToPart(part, other); break;
            // The first draw only tells whether there is anything to detach; the second, separate
            // draw picks which.
            case 13: isDone = AnyOf(DB_ADDMATERIAL) && m->DetachFromPart(AnyOf(DB_ADDMATERIAL)); break;
            case 14: isDone = part != other && m->GetAssemblyService()->MakeAssembly({part, other}); break;
            case 15: isDone = m->GetAssemblyService()->RemoveFromAssembly({part}); break;
            case 16: {
                db_joint_c_tag joint;
                joint.joint_no = 144;
                isDone = part != other && m->InsertComponent(joint, part, {other}, {}) > 0;
                break;
            }
            case 17: isDone = ChangePart(part, [&](db_part_s& one) { one.phase = 2; }); break;
            case 18: {
                const int phase = AnyOf(DB_PHASE), number = phase ? store::Db().Get<db_phase_c_tag>(phase)->number : 0;
                const auto isIn = [&](int id) { return store::Db().Get<db_part_s>(id)->phase == number; };
                // A phase is erased only if its number is above 1 and no part of this copy is in
                // it; otherwise a new one is added. Another user may meanwhile have put a part
                // into that phase in his own copy.
                const bool isDeleted = number > 1 && std::ranges::none_of(store::Db().Ids(DB_PART), isIn);
                log << (isDeleted ? " without phase " + std::to_string(number) : " with another phase");
                if (isDeleted)
                    isDone = store::Db().Erase(phase);
                else
                    addPhase(HighestPhase() + 1);
                break;
            }
            default:
                if (const int project = AnyOf(DB_PROJECT)) {
                    db_project_c_tag texts = *store::Db().Get<db_project_c_tag>(project);
                    texts.text[Any(3)] = Any({"Hall", "Tower", "Bridge"});
                    isDone = store::Db().Update(texts);
                }
        }
        m->CommitChanges();
        log << (isDone ? "\n" : " refused\n");
        // The commit above closes the deed as a step of its own, so one time in 15 the journal has
        // something definite to take back.
        if (Any(15) == 0) {
            log << now << " undoes\n";
            store::Db().Journal().Step(0);
        }
    }

    const OpenModel& m;
    std::mt19937 random;
    std::array<std::string, 3> copies;
    std::array<size_t, 3> known{};
    size_t packets = 0, now = 0;
    std::ostringstream log;
};

std::string difference(const std::set<std::string>& one, const std::set<std::string>& other) {
    std::vector<std::string> lines;
    std::ranges::set_symmetric_difference(one, other, std::back_inserter(lines));
    std::map<std::string, std::string> objects;
    for (const std::string& line : lines) {
        // The first two words of a line name the object and the rest is one of its fields, so
        // differences are gathered by object. The sign < marks a line found only in the first set,
        // > one found only in the second.
        const size_t field = line.find(' ', line.find(' ') + 1);
        std::string& text = objects[line.substr(0, field)];
        if (text.size() < 400) text += (one.contains(line) ? "\n    <" : "\n    >") + line.substr(field);
    }
    std::string text;
    for (const auto& [object, fields] : objects) text += object + fields + "\n";
    return text;
}

int fromEnvironment(const char* name, int usual) {
    const char* const value = std::getenv(name);
    // Text that is no number counts as 0, so ROUNDS=x plays no round at all.
    return value ? std::atoi(value) : usual;
}

}  // namespace

// SEED=n ROUNDS=500 plays more of them, STEPS=30 longer ones.
TEST(OneTruth, HoweverThreeUsersWorkAndExchangeAllModelsTellTheSame) {
    // The registered pointer stays behind after the test, so the object has to live on as well.
    static Application_s application;
    ModelCB_i::RegisterModelCB(&application);
    const int first = fromEnvironment("SEED", 1), rounds = fromEnvironment("ROUNDS", 6), steps = fromEnvironment("STEPS", 10);
    // Stops at the first seed that fails, so the log printed belongs to that seed alone.
    for (int seed = first; seed < first + rounds && !HasFailure(); ++seed) {
        const OpenModel m("office");
        Office_c office(m, unsigned(seed));
        office.Work(steps);
        EXPECT_TRUE(office.Settle()) << "it never ends";
        const std::set<std::string> truth = office.Tell(0);
        for (const size_t user : {1, 2})
            if (const std::string other = difference(truth, office.Tell(user)); !other.empty())
                ADD_FAILURE() << "user " << user << "\n" << other;
        // Looks at the copy of user 2, which Tell opened last. The comparison above has shown
        // whether the other copies agree with it.
        EXPECT_EQ(office.TwoOfOneMark(), "");
        if (HasFailure()) std::cout << "seed " << seed << "\n" << office.Log();
    }
}
