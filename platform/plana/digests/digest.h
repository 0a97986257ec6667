#pragma once

// What a drawing shows, in short: where it comes from, and what it was like. For the sources of this folder.

#include <optional>
#include <string>
#include <vector>

#include "corpa/store/body.h"
#include "plana/making/making.h"
#include "plana/state.h"

namespace drawings {

class Hash_c {  // the same in every session: it is stored
public:
    void Add(uint64_t number) {
        value = (value ^ number) * 0x9e3779b97f4a7c15u;
        value ^= value >> 29;
    }
    void Add(std::string_view text) {
        for (const char c : text) Add(uint64_t(static_cast<unsigned char>(c)));
        Add(uint64_t(text.size()));
    }
    void AddLength(double mm) { Add(static_cast<uint64_t>(std::llround(mm * 100 + 0.137))); }  // no round figure lies at a step
    void Add(const Vector_c& p) {
        AddLength(p.x);
        AddLength(p.y);
        AddLength(p.z);
    }
    void Add(const model::store::Record_s& record) {
        static std::string body;  // keeps its room, as there are thousands in a plan
        body.clear();
        model::store::WriteBody(record, body);
        Add(body);
    }
    uint64_t value = 1;
};

struct Source_s {  // what views show: an object, or else an area of the model
    int object = 0, kind = KIND_GENERAL;
    drCoordinateSystem_s system;
    drBox_s box;
    std::string filter;  // of an object: identifiers of its neighbours in the picture
    friend bool operator==(const Source_s&, const Source_s&) = default;
};

struct Digest_s {
    uint64_t records = 0;  // of all that the picture is made from: quick, and when it is the same, so is the picture
    uint64_t shape = 0;    // of the picture: needs solids
    int quantity = 0;
    std::vector<Source_s> sources;
};

constexpr int ATTRIBUTES = -1;  // kind of a source that names the user attributes in the drawing's marks
constexpr int LEVELS = -2;      // the drawing tells how high this object lies
constexpr int GRIDS = -3;       // and between which lines of the grid
constexpr int DISTANCES = -4;   // how far it lies from them; the system is that of the view in the object's own
constexpr int NORTH = -6;       // a view with this system in the object's own tells which end looks north
constexpr int PLANE = -9;       // the view lies in this plane of the grid, and goes with it
constexpr int LABEL = -10;      // the view is called after this line of the grid
constexpr int MARKS = -11;      // views of the model tell the marks of assemblies and cast units, at their main parts
constexpr int NO_HOLES = -12;   // nor do they show bolt holes, which are less than dots there; how large these are, but in older drawings
constexpr int BASES = -13;      // an anchor plan shows all of its storey, however high they stand
constexpr int SIZES = -14;      // the documented object was so large, and all else was as the digest tells that the text begins with
constexpr int FORM = -5;        // the documented object was so, by what the numbering compares
constexpr int GROWTH = -7;      // a view that holds all of the grid shows what is built where it grows
constexpr const char* atMainParts = "main parts";  // in older drawings only the marks count
enum class Sizes_e { Told, Apart };                // those of parts and welds may be compared by themselves, within a tolerance

// text.cpp
std::string textOf(Digest_s digest);
void write(int drawing, const Digest_s& digest);
const std::string& listedDigest(int drawing);
bool readHead(std::istream& in, Digest_s& digest);
std::optional<Digest_s> read(const std::string& text);
std::optional<Digest_s> read(int drawing);

// hash.cpp
std::vector<std::string> attributesIn(const std::vector<Source_s>& sources);
void addAttributes(Hash_c& hash, int object, const std::vector<std::string>& names);
void addOrder(Hash_c& hash, int object, const std::vector<std::string>& names);
uint64_t catalogRevision();
uint64_t outlineOf(const std::string& profile);  // as the catalog has it now
void addNumber(Hash_c& hash, int object);

// sources.cpp
bool areReferencesAsTheyWere(const std::vector<Source_s>& sources);
Digest_s digestOf(DrawingDb_c& db, const db_drawing_c_tag& entry);

// records.cpp
std::vector<int> objectsIn(const Source_s& source);
double largestDot(const std::vector<Source_s>& sources);  // 0: all bolts count
void addMarkOfPiece(Hash_c& hash, int object, const Source_s& marks);
void addWayOfDrilling(Hash_c& hash, const Source_s& source);
uint64_t recordsOf(const std::vector<Source_s>& sources);

// places.cpp
std::optional<drCoordinateSystem_s> inOwnSystem(const drView_s&);  // that of its object
void addPlace(Hash_c& hash, const Source_s& source);

// shapes.cpp
uint64_t shapeOf(int object, const geoTransformation_t& system, unsigned solidMode, double dot, Sizes_e sizes);
uint64_t shapeOf(const std::vector<Source_s>& sources, Sizes_e sizes = Sizes_e::Told);

// forms.cpp
bool isOfItsForm(int object, const Digest_s& digest);
bool isShownByAnother(int object, const Digest_s& digest);
bool areFormsAsTheyWere(int documented, const std::vector<Source_s>& sources);
void addSizes(std::vector<Source_s>& sources, int documented);
bool areSizesAsTheyWere(int documented, const std::vector<Source_s>& sources);

}  // namespace drawings
