/*
 * Recognises, within a series of component runs, those whose surroundings equal the surroundings
 * of an earlier one. Around_c collects the objects around a component in a fixed order and mixes
 * their records into a digest, with places measured from the start of the main part, so that the
 * same connection elsewhere gives the same value. The digest is the key to a table of precedents.
 * LookForPrecedent counts the run and leaves its findings in `current`, where RunInSeries reads
 * them; PrecedentAsItStands also takes in what the component has made. EndSeries empties the table
 * and starts the count again.
 */
#include "corpa/objects/precedents.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <unordered_map>

#include "corpa/members/held.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/on_concrete.h"
#include "corpa/objects/runs.h"
#include "corpa/objects/ties.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"

namespace model::objects {

namespace {

constexpr int few = 8;  // so many run as ever: a single change of a user's
constexpr std::string_view ofLastRun[] = {"__reason", "__held",   "__crowded", "__lost",
                                          "__cutOff", "__places", "__halfWay"};  // attributes that the next one doesn't look at
constexpr size_t mostKinds = 10'000;                                             // all others would take too much memory

struct Digest_s {
    uint64_t a = 0x9e3779b97f4a7c15, b = 0xc2b2ae3d27d4eb4f;
    bool operator==(const Digest_s&) const = default;

    // The order of the values matters: 1 and then 2 gives another digest than 2 and then 1.
    // Whoever adds a value to it must do so at the same point for all components.
    void Mix(uint64_t value) {
        a = std::rotl((a ^ value) * 0x9fb21c651e98df25, 29);
        b = std::rotl((b + value) * 0xd6e8feb86659fd93, 32) ^ a;
    }
};
struct ByDigest_s {
    // Half of the digest is enough to choose a bucket; the map still compares both halves.
    size_t operator()(const Digest_s& digest) const { return digest.a; }
};

// Shared, so that a precedent handed out by PrecedentAsItStands outlives EndSeries.
std::unordered_map<Digest_s, std::shared_ptr<Precedent_s>, ByDigest_s> precedents;
std::optional<RunInSeries_s> current;
int runsInSeries = 0;
bool isOn = true;

// What lies around a component, in an order that depends on nothing but that.
class Around_c : public store::FieldVisitor_i {
public:
    enum Made_e { WithoutOwn, WithOwn };
    // The order of these steps fixes the positions in `objects`: the component is 0, its main part
    // 1, then the secondaries, then what shapes or joins them. Digests agree only if it is the
    // same for all.
    explicit Around_c(int component, Made_e made = WithoutOwn) {
        const auto& joint = *read<db_joint_c_tag>(component);
        Take(component);
        Take(joint.main);
        for (const int part : joint.secondaries) Take(part);
        // Fixed before the loops below, which append to `objects` while they walk its first
        // entries.
        joined = objects.size();
        for (size_t i = 1; i < joined; ++i) TakeShaping(objects[i]);
        for (size_t i = 1; i < joined; ++i)
            for (const int other : Model_i::Get()->GetComponents(objects[i])) TakeConnection(other, joint.main);
        for (const int foot : BasePlatesBeside(joint)) TakeConnection(foot, joint.main);
        // The size is read anew each time, so plates that TakeWhole adds here are looked at as
        // well.
        for (size_t i = 1; i < objects.size(); ++i)  // at plates, too, that are found on the way
            if (i < joined || Model_i::Get()->IsPlate(objects[i]))
                for (const int held : HeldByHand(objects[i])) TakeWhole(held);
        if (made == WithOwn) TakeMade(component);
        if (const auto* main = read<db_part_s>(joint.main)) place = pointAt(main->start);
        // Keeps the two kinds of digest apart, as both are keys in the same table.
        digest.Mix(made);
    }

    // Mixes into the member, so a second call would give another value; precedentOf calls it once.
    Digest_s Digest() {
        for (const int id : objects) {
            const store::Object_s& row = *find(id);
            digest.Mix(static_cast<uint64_t>(row.type));
            Reference({}, row.father);
            digest.Mix(IsToRun(row.father));
            const bool isComponent = IsComponentType(row.type);
            // Whether other components are still to run or have failed counts as surroundings: 0
            // to 3, such as 2 for one that is to run and hasn't failed. For the component itself
            // this is left out.
            if (isComponent && id != objects[0]) digest.Mix(IsToRun(id) * 2u + HasFailed(id));
            if (isComponent && row.attributes)
                row.attributes->Each([&](const std::string& name, const store::Attributes_t::Held_t& value) {
                    if (std::ranges::count(ofLastRun, name)) return;
                    Text(name);
                    std::visit([&](const auto& held) { Held(held); }, value);
                });
            const_cast<store::Record_s&>(*row.record).Visit(*this);  // which only reads
        }
        return digest;
    }

    Ids_t objects;
    size_t joined = 0;
    Vector_c place;

private:
    // False for an object that is missing or already taken. That also ends the recursion in
    // TakeShaping when parts shape each other.
    bool Take(int id) {
        if (!find(id) || !places.emplace(id, objects.size()).second) return false;
        objects.push_back(id);
        return true;
    }
    void TakeShaping(int part) {  // cuts, holes and the like
        for (const int user : db().Referrers(part)) {
            const int type = typeOf(user);
            if (!RolesOf(type).Has(shaping) || !Take(user)) continue;
            if (isPart(type)) TakeShaping(user);
        }
    }
    void TakeWhole(int part) {
        if (Take(part)) TakeShaping(part);
    }
    void TakeMade(int component) {
        for (const int made : db().Children(component)) TakeWhole(made);
    }
    void TakeConnection(int id, int main) {
        if (!Take(id)) return;
        TakeMade(id);
        const auto* joint = read<db_joint_c_tag>(id);
        if (!joint) return;
        // The other main part is taken alone, without its cuts and holes; the secondaries come
        // with theirs.
        if (joint->main != main) Take(joint->main);  // a part that begins here ends there
        for (const int part : joint->secondaries) TakeWhole(part);
    }

    static bool Counts(std::string_view name) {
        static constexpr std::string_view administrative[] = {"assembly", "phase", "lot", "label", "number", "twin", "status"};
        return std::ranges::find(administrative, name) == std::end(administrative);
    }
    void Held(int32_t value) { digest.Mix(static_cast<uint64_t>(value)); }
    // 0.0 and -0.0 are equal but differ in their bits, so both are mixed as 0.
    void Held(double value) { digest.Mix(std::bit_cast<uint64_t>(value == 0 ? 0 : value)); }
    void Held(std::string_view text) { Text(text); }
    void Text(std::string_view text) { digest.Mix(std::hash<std::string_view>()(text)); }
    // To the thousandth of a millimetre, and so that no usual measure lies where two of them meet.
    void Length(double value) {
        constexpr double unit = 0.001, aside = 0.3819, farthest = 1e12;
        // Written as a negation so that NaN goes this way too; it can't be converted to an
        // integer.
        if (!(std::abs(value) < farthest)) return Held(value);
        // 249.9998, 250 and 250.0004 all become 250000, while 250.0007 becomes 250001.
        digest.Mix(static_cast<uint64_t>(static_cast<int64_t>(std::floor(value / unit + aside))));
    }

    void Value(std::string_view, bool& v) override { Held(static_cast<int32_t>(v)); }
    void Value(std::string_view name, int32_t& v) override {
        if (Counts(name)) Held(v);
    }
    void Value(std::string_view, uint32_t& v) override { digest.Mix(v); }
    void Value(std::string_view, int64_t& v) override { digest.Mix(static_cast<uint64_t>(v)); }
    void Value(std::string_view name, std::string& v) override {
        if (Counts(name)) Text(v);
    }
    void Value(std::string_view, store::Value_t& v) override {
        std::visit([&](const auto& held) { Held(held); }, v);
    }
    void Numbers(std::string_view, double* v, size_t n) override {
        for (size_t i = 0; i < n; ++i) Length(v[i]);
    }
    void NumberList(std::string_view name, std::vector<double>& v) override { Numbers(name, v.data(), v.size()); }
    void Reference(std::string_view name, int32_t id) {
        if (!Counts(name)) return;
        // An id itself would differ between two alike places, so a known object is mixed as its
        // position plus 2. The main part gives 3. That leaves 0 for no object and 1 for one that
        // wasn't collected, unless it is a point, which counts by its coordinates.
        if (const auto known = places.find(id); known != places.end())
            digest.Mix(known->second + 2);
        else if (const db_point_s* point = read<db_point_s>(id))
            Places({}, const_cast<Vector_c*>(&point->p), 1, false);
        else
            digest.Mix(id != 0);
    }
    void Reference(std::string_view name, int32_t& id) override { Reference(name, static_cast<const int32_t&>(id)); }
    void References(std::string_view name, std::vector<int32_t>& ids) override {
        // With the size first, {a} and {b, c} can't be taken for {a, b} and {c}.
        digest.Mix(ids.size());
        for (const int id : ids) Reference(name, id);
    }
    void Places(std::string_view, Vector_c* p, size_t n, bool areDirections) override {
        for (size_t i = 0; i < n; ++i) {
            // Directions don't depend on the origin. Times 1000, they are compared to a millionth.
            const Vector_c at = areDirections ? p[i] * 1000 : p[i] - place;
            for (const double value : {at.x, at.y, at.z}) Length(value);
        }
    }
    void Frame(std::string_view, geoTransformation_t& system) override { Numbers({}, &system.toGlobal.r[0][0], 9); }
    bool BeginStruct(std::string_view name) override { return Counts(name); }
    size_t BeginList(std::string_view, size_t size, size_t) override {
        digest.Mix(size);
        return size;
    }
    void ValuesByName(std::string_view name, store::SharedValues_t& values) override { ReadEach(name, values); }

    std::unordered_map<int, size_t> places;
    Digest_s digest;
};

// Among so many others on one part no two are alike, and each would be compared with all of them.
constexpr size_t mostBeside = 100;

// The main object must be a part because its start is the origin of all places. With 100
// connections on it a component still qualifies, with 101 no longer.
bool canBeAlike(int component) {
    const auto* joint = read<db_joint_c_tag>(component);
    return isOn && joint && joint->joint_no > 0 && !joint->definition && read<db_part_s>(joint->main) && db().Journal().IsLogging() &&
           db().Referrers(joint->main, DB_JOINT).size() <= mostBeside;
}

std::shared_ptr<Precedent_s> precedentOf(Around_c& around) {  // the first one is its own; null: there are too many
    const Digest_s digest = around.Digest();
    if (const auto found = precedents.find(digest); found != precedents.end()) return found->second;
    // A full table still finds the kinds it knows, but takes in no new ones.
    if (precedents.size() == mostKinds) return nullptr;
    return precedents[digest] = std::make_shared<Precedent_s>(Precedent_s{around.place, around.objects});
}

}  // namespace

void LookForPrecedent(int component, bool mayRepeat) {
    current.reset();
    // A component that runs inside another isn't counted, since the first test ends the condition.
    // The first eight are counted only; the ninth is the first to be compared.
    if (RunningComponent() || ++runsInSeries <= few || !canBeAlike(component)) return;
    Around_c around(component);
    // precedentOf copies the list of objects into a new precedent, so it must come before the list
    // is moved into `current`.
    if (const auto precedent = precedentOf(around))
        current = {precedent, around.place, std::move(around.objects), around.joined, mayRepeat};
}

std::shared_ptr<Precedent_s> PrecedentAsItStands(int component) {
    if (runsInSeries <= few || !canBeAlike(component)) return nullptr;
    Around_c around(component, Around_c::WithOwn);
    return precedentOf(around);
}

// The pointer holds only until the next LookForPrecedent or LeaveSeries.
RunInSeries_s* RunInSeries() { return current ? &*current : nullptr; }
void LeaveSeries() { current.reset(); }

size_t CountKindsInSeries() { return precedents.size(); }

void EndSeries() {
    precedents.clear();
    runsInSeries = 0;
}

// Returns the former setting, so that a caller can put it back.
bool SwitchPrecedents(bool on) { return std::exchange(isOn, on); }

}  // namespace model::objects
