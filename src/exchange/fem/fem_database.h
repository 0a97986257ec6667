#pragma once

// The analysis model between the parts and a file: exports fill it from the parts and write from it alone, imports the other way round.
// One lives as long as the run that needs it. Lengths are millimetres in the plane that is current at the beginning of the run, angles are
// radians; identifiers begin with 1, 0 means none.

#include <array>
#include <deque>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "geometry/plain.h"

enum fem_offset_kind_e { FEM_NO_OFFSETS, FEM_GLOBAL_OFFSETS, FEM_LOCAL_OFFSETS };  // local: x along the member, y near its orientation
enum fem_position_e { FEM_MIDDLE, FEM_LEFT, FEM_RIGHT, FEM_CENTROID, FEM_SHEAR_CENTRE, FEM_FRONT = FEM_LEFT, FEM_BEHIND = FEM_RIGHT };

struct fem_identity_t {  // of a member's part in other programs
    std::string partGuid{}, assemblyGuid{}, assemblyName{};
};

struct fem_member_t {  // there are many of them: keep them small
    int id = 0;
    int number = 0, segment = 0;  // members that were combined share a number, and their segments count from 1
    bool isSkipped = false;       // no part is made from it
    std::array<int, 2> nodes{};   // start and end
    int orientationNode = 0;      // the plane through it holds the height of the section
    double rotation = 0;          // about the member, for one without such a node
    double length = 0;
    int section = 0, material = 0;
    fem_offset_kind_e offsetKind = FEM_NO_OFFSETS;
    std::array<Vector_c, 2> offsets{};
    int depth = 0, plane = 0;  // position codes
    std::string name{}, partSeries{}, assemblySeries{};
    std::shared_ptr<const fem_identity_t> identity{};  // where the file has one
    int part = 0;                                      // of the model
    std::array<bool, 2> isHinged{};                    // its ends
    bool isAxisAlone = false;                          // the file doesn't tell how the section lies on it
    int standing = 0;                                  // the part that has come back as this member
};

struct fem_node_t {
    int id = 0;
    Vector_c p;
};

struct fem_name_t {  // a section or a material
    int id = 0;
    std::string name{}, foreignName{};
};

template <class Row>
class fem_table_c {  // in the order of insertion; rows keep their place in memory
public:
    Row& Insert(Row row) {
        largest = std::max(largest, row.id);
        rows.push_back(std::move(row));
        Remember(rows.size());
        return rows.back();
    }
    Row* Find(int id) {
        const size_t place = PlaceOf(id);
        return place ? &rows[place - 1] : nullptr;
    }
    const Row* Find(int id) const { return const_cast<fem_table_c*>(this)->Find(id); }
    int Largest() const { return largest; }
    auto begin() { return rows.begin(); }
    auto end() { return rows.end(); }
    auto begin() const { return rows.begin(); }
    auto end() const { return rows.end(); }
    size_t size() const { return rows.size(); }
    Row& operator[](size_t i) { return rows[i]; }
    void Remove(const std::vector<bool>& removed) {  // by their places
        std::deque<Row> kept;
        for (size_t i = 0; i < rows.size(); ++i)
            if (!removed[i]) kept.push_back(std::move(rows[i]));
        rows = std::move(kept);
        places.clear();
        farPlaces.clear();
        for (size_t place = 1; place <= rows.size(); ++place) Remember(place);
    }

private:
    size_t PlaceOf(int id) const {  // from 1; 0: none
        if (size_t(id) < places.size() && places[id]) return places[id];
        const auto far = farPlaces.find(id);
        return far == farPlaces.end() ? 0 : far->second;
    }
    void Remember(size_t place) {  // of two with one identifier the first is found
        const int id = rows[place - 1].id;
        if (PlaceOf(id)) return;
        if (id < 0 || size_t(id) > 1000 + 20 * rows.size()) return void(farPlaces.emplace(id, place));
        if (size_t(id) >= places.size()) places.resize(id + 1);
        places[id] = uint32_t(place);
    }

    std::deque<Row> rows;
    std::vector<uint32_t> places;  // by identifier; those far above the number of rows stand in a table of their own
    std::unordered_map<int, size_t> farPlaces;
    int largest = 0;
};

struct fem_database_c {
    fem_table_c<fem_member_t> members;
    fem_table_c<fem_node_t> nodes;
    fem_table_c<fem_name_t> sections, materials;

    int NextFreeId();                   // above every other one
    int NodeAt(const Vector_c&);        // the one within 0.0001 in each direction, or a new one
    int SectionOf(const std::string&);  // by the model's name, or a new one
    int MaterialOf(const std::string&);
    void DropUnusedSections();

private:
    std::unordered_multimap<uint64_t, int> nodesByPlace;
    std::unordered_map<std::string, int> sectionsByName, materialsByName;
    int nextId = 1;
};
