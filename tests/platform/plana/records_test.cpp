#include <map>

#include "drawings_fixture.h"

using namespace model::store;

namespace {

class Covered_c : public FieldVisitor_i {  // which bytes of a record its Visit function names
public:
    explicit Covered_c(const Record_s& record) : first(reinterpret_cast<const char*>(&record)), size(record.Size()) {}
    std::map<size_t, size_t> pieces;  // begin → end

private:
    void Note(const void* at, size_t bytes) {
        const char* p = static_cast<const char*>(at);
        if (p >= first && p < first + size) pieces[static_cast<size_t>(p - first)] = static_cast<size_t>(p - first) + bytes;
    }
    void Value(std::string_view, bool& v) override { Note(&v, sizeof v); }
    void Value(std::string_view, int32_t& v) override { Note(&v, sizeof v); }
    void Value(std::string_view, uint32_t& v) override { Note(&v, sizeof v); }
    void Value(std::string_view, int64_t& v) override { Note(&v, sizeof v); }
    void Value(std::string_view, std::string& v) override { Note(&v, sizeof v); }
    void Value(std::string_view, Value_t& v) override { Note(&v, sizeof v); }
    void Numbers(std::string_view, double* v, size_t n) override { Note(v, n * sizeof *v); }
    void NumberList(std::string_view, std::vector<double>& v) override { Note(&v, sizeof v); }
    void Reference(std::string_view, int32_t& v) override { Note(&v, sizeof v); }
    void References(std::string_view, std::vector<int32_t>& v) override { Note(&v, sizeof v); }

    const char* first;
    size_t size;
};

}  // namespace

// A member that Visit forgets is lost when the drawing is saved. Padding never has 8 bytes; lists and maps are not looked into, so they
// count as holes of exactly their own sizes.
TEST_F(Drawings, SaveEveryMemberOfTheirRecords) {
    int kinds = 0;
    for (int type = 225; type <= 331; ++type) {
        const auto record = MakeRecord(type);
        if (!record || type == DB_VIEW || type == DB_WINDOW) continue;
        Covered_c covered(*record);
        record->Visit(covered);
        size_t end = sizeof(void*) + 4 * sizeof(int32_t);  // of Record_s
        covered.pieces[record->Size()] = 0;
        for (const auto& [from, to] : covered.pieces) {
            const size_t hole = from > end ? from - end : 0;
            const bool lists = hole >= sizeof(std::vector<int>);  // one or several of them, perhaps with padding
            EXPECT_TRUE(hole < 8 || lists) << "type " << type << ": " << hole << " bytes behind byte " << end;
            end = std::max(end, to);
        }
        ++kinds;
    }
    EXPECT_GT(kinds, 20);
}
