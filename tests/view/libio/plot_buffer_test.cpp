/*
 * Checks a queue that holds requests to plot or unplot objects until a model change is complete. A
 * request passes the listeners of the object's type first, and a refusal ends it; otherwise it
 * waits until a flush carries it out. The fixture starts with a new model and an empty queue, and
 * learns what waits from the lines that closing the queue writes to the log. It does not remove
 * listeners, so the tests that add some take them away themselves.
 */
#include "view/libio/plot_buffer.h"

#include <gtest/gtest.h>

#include "corpa/model/model.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "groups/applied_representation.h"
#include "support/coloured_model.h"
#include "support/system.h"

namespace {

std::string trace;
int note(int kind, int id) {
    trace += (kind ? " plot " : " unplot ") + std::to_string(id);
    return 1;
}

// Only id 8 gets 0, which turns the request down, whether it is a plot or an unplot.
int refuse(int, int id) { return id != 8; }

class RedrawQueue : public testing::Test {
protected:
    void SetUp() override {
        system.NewModel();
        // Flushed after the new model is made, so that requests it may raise are not counted by a
        // test.
        PlotBufferFlush();
        trace.clear();
    }

    std::string Waiting() {  // ids, each behind a blank; they are forgotten
        // Earlier lines are dropped first, so only those written by the close are read. Each id is
        // cut out from behind "id" to the end of its line, blank included, so lines for 5 and 7
        // give " 5 7".
        system.TakeLog();
        PlotBufferClose();
        std::string ids;
        const std::string log = system.TakeLog(), line = "Not expected in plot buffer: id";
        for (size_t at = 0; (at = log.find(line, at)) != log.npos;) {
            at += line.size();
            ids += log.substr(at, log.find('\n', at) - at);
        }
        return ids;
    }

    System system;
};

}  // namespace

TEST_F(RedrawQueue, HoldsEachObjectOnceUntilTheChangeIsComplete) {
    const geometry::Extrema_c box{{0, 0, 0}, {1, 1, 1}};
    for (const geometry::Extrema_c* known : {&box, static_cast<const geometry::Extrema_c*>(nullptr)}) io_request_plot(7, 2, known);
    io_request_unplot(5, 2);
    // A plot after an unplot leaves 5 waiting. The ids come back in rising order, although 7 was
    // asked for first.
    io_request_plot(5, 2, &box);
    io_request_plot(9, 2, &box);
    io_request_unplot(9, 2);  // came and went
    EXPECT_EQ(Waiting(), " 5 7");

    io_request_plot(7, 2, &box);
    EXPECT_EQ(PlotBufferFlush(), 1);
    EXPECT_EQ(Waiting(), "");

    // These are 9999 ids. The 10000th fills the queue, and all of them are gone when 10001 is read
    // back alone.
    for (int id = 1; id < 10000; ++id) io_request_plot(id, 2, nullptr);  // QZ_PLOT_UNPLOT_BUFFER_SIZE
    io_request_plot(10000, 2, nullptr);
    io_request_plot(10001, 2, nullptr);
    EXPECT_EQ(Waiting(), " 10001") << "a full queue is carried out at once";
}

TEST_F(RedrawQueue, WorksAtOnceWhileItIsOff) {
    io_request_plot(3, 2, nullptr);
    EXPECT_EQ(PlotBufferSetEnabled(0), 1);
    io_request_plot(4, 2, nullptr);
    // A flush while the queue is off leaves 3 where it is.
    EXPECT_EQ(PlotBufferFlush(), 1);
    EXPECT_EQ(PlotBufferSetEnabled(1), 0);
    EXPECT_EQ(Waiting(), " 3");

    const int before = model::Model_i::Get()->SetCurrentDatabase(2);
    io_request_plot(4, 2, nullptr);
    model::Model_i::Get()->SetCurrentDatabase(before);
    EXPECT_EQ(Waiting(), "") << "component definitions are drawn at once";
}

TEST_F(RedrawQueue, AsksWhoListensToTheType) {
    PlotBufferAddListener(0, note);
    // Added twice, it has to be removed twice: the third removal finds nothing and returns 0.
    PlotBufferAddListener(DB_SCREW, refuse);
    PlotBufferAddListener(DB_SCREW, refuse);
    EXPECT_EQ(io_request_plot(8, DB_SCREW, nullptr), 0);
    EXPECT_EQ(io_request_plot(8, DB_PART, nullptr), 1);
    EXPECT_EQ(PlotBufferRemoveListener(DB_SCREW, refuse), 1);
    EXPECT_EQ(io_request_unplot(8, DB_SCREW), 0) << "it was added twice";
    EXPECT_EQ(PlotBufferRemoveListener(DB_SCREW, refuse), 1);
    EXPECT_EQ(PlotBufferRemoveListener(DB_SCREW, refuse), 0);
    EXPECT_EQ(io_request_plot(8, DB_SCREW, nullptr), 1);
    PlotBufferRemoveListener(0, note);
    EXPECT_EQ(trace, " plot 8 plot 8") << "the latest listener is asked first, and its refusal ends it";
    EXPECT_EQ(Waiting(), " 8");
}

TEST_F(RedrawQueue, FollowsTheModel) {
    model::Model_i& library = *model::Model_i::Get();
    db_part_s column;
    column.profile = "HEA300";
    PlotBufferAddListener(DB_PART, note);
    const int id = library.CreateBeam(column, {0, 0, 0}, {0, 0, 3000});
    EXPECT_EQ(trace, "");
    library.CommitChanges("column");
    const std::string name = std::to_string(id);
    EXPECT_EQ(trace, " plot " + name);

    trace.clear();
    // The object is taken out and drawn anew, in that order; an unknown id returns 0 and reaches
    // no listener.
    EXPECT_EQ(io_replot_object(id), 1);
    EXPECT_EQ(io_replot_object(999999), 0);
    EXPECT_EQ(trace, " unplot " + name + " plot " + name);
    PlotBufferRemoveListener(DB_PART, note);
    EXPECT_EQ(Waiting(), " " + name) << "and the commit has left nothing";
}

TEST_F(RedrawQueue, LeavesOutPartsWhoseOtherTextsNoViewTells) {
    model::Model_i& library = *model::Model_i::Get();
    db_part_s beam;
    beam.profile = "HEA300";
    beam.name = "BEAM";
    beam.material = "S235JR";
    const int id = library.CreateBeam(beam, {0, 0, 0}, {3000, 0, 0});
    library.CommitChanges();
    PlotBufferAddListener(DB_PART, note);
    // Changes one field of the stored part and tells whether the commit asks for a redraw. Earlier
    // changes stay in the record, so each call must bring a value that differs from the last.
    const auto isRedrawn = [&](auto field, const auto& value) {
        db_part_s part;
        EXPECT_TRUE(library.ReadObjectRecord(id, DB_PART, part));
        part.*field = value;
        EXPECT_TRUE(std::unique_ptr<productmodel::DbStructCrud_i>(productmodel::CrudObject_c::CreateDbStructCrud())->Update(part));
        trace.clear();
        library.CommitChanges();
        return !trace.empty();
    };
    EXPECT_FALSE(isRedrawn(&db_part_s::name, "POST"));
    EXPECT_FALSE(isRedrawn(&db_part_s::material, "S355JR"));
    EXPECT_FALSE(isRedrawn(&db_part_s::phase, 2));
    EXPECT_TRUE(isRedrawn(&db_part_s::material, "C25/30")) << "concrete looks otherwise";
    EXPECT_TRUE(isRedrawn(&db_part_s::profile, "IPE400"));
    EXPECT_TRUE(isRedrawn(&db_part_s::group, "7")) << "its colour";
    // The part has been called POST since the first check, so renaming it takes it out of this
    // group and its colour.
    saveColourGroup("posts", {partsNamed("POST")});
    diaSetAppliedRepresentation({colourRow("posts", 2)}, "");
    EXPECT_TRUE(isRedrawn(&db_part_s::name, "BEAM")) << "another colour by a rule";
    diaSetAppliedRepresentation({colourRow("All", diaColorByPhase)}, "");
    EXPECT_TRUE(isRedrawn(&db_part_s::phase, 1));

    const int plate = library.CreateBeam(beam, {0, 500, 0}, {3000, 500, 0}),
              assembly = library.GetAssemblyService()->MakeAssembly({id, plate});
    library.CommitChanges();
    // The attribute is set on the assembly, but the redraw is looked for on a part in it.
    const auto isRedrawnWithItsAssembly = [&](int value) {
        library.SetAttribute(assembly, "ERECTED", value);
        trace.clear();
        library.CommitChanges();
        return trace.find(" plot " + std::to_string(plate)) != trace.npos;
    };
    EXPECT_TRUE(isRedrawnWithItsAssembly(1)) << "a rule may colour it by what it belongs to";
    diaClearAppliedRepresentation();
    EXPECT_FALSE(isRedrawnWithItsAssembly(2));
    PlotBufferRemoveListener(DB_PART, note);
}
