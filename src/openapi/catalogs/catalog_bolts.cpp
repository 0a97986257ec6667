#include <filesystem>

#include "base/kit/dialog_kit_helpers.h"
#include "base/tools/tool_scan.h"
#include "drawings/output/plot_devices.h"
#include "fundora/common.h"
#include "fundora/find_files.h"
#include "indexa/bolts.h"
#include "openapi/catalogs/catalog_items.h"
#include "openapi/catalogs/catalog_lists.h"

namespace {

catalogs::BoltCatalog_i& bolts() { return *catalogs::BoltCatalog_i::Get(); }

struct Bolt_s {
    std::string standard;
    double size;
};

std::vector<Bolt_s> listBolts(const dotcatBoltList_t&) {
    const std::string usual = diaGetLabelText("albl_Default");
    const auto isBefore = [&](const std::string& a, const std::string& b) {
        return a == usual || b == usual ? a == usual && b != usual : tool_strcmp_natural(a.c_str(), b.c_str()) < 0;
    };
    std::vector<Bolt_s> found;
    for (const std::string& standard : bolts().GetStandards(2, isBefore))
        for (const double size : bolts().GetSizes(standard)) found.push_back({standard, size});
    return found;
}

void putBolt(const Bolt_s& bolt, int i, dotcatBoltList_t& record) {
    dotWrite(record.names[i], bolt.standard);
    record.kinds[i] = 1 + bolts().IsStudStandard(bolt.standard);
    record.diameters[i] = bolt.size;
}

int writeAssembly(const dotcatBoltAssemblyExport_t& record) {
    const std::string name = dotRead(record.name);
    catalogs::Assembly_s known;
    dotWrite(known.ass_din, name);
    if (name.empty() || bolts().GetAssemblyByName(known) != 0) return 0;
    bolts().ExportAssemblies({name}, dotRead(record.file), record.withBolts != 0);
    return 1;
}

class SaveFeedback_c : public common::MessageFeedback_i {
    void Message(const std::string& text) override { logPrintf(1, "Unable to save bolt data : %s\n", text.c_str()); }
};

int readAssemblies(const char& folder) {
    int read = 0;
    for (const std::string& file : tools::FindFilesInDirectory(&folder, std::regex(R"(.*\.bass)"))) {
        const std::string path = std::filesystem::path(&folder) / file;
        try {
            bolts().ImportScrews(path);
            bolts().ImportAssemblies(path);
            ++read;
        } catch (const std::exception&) {
            logPrintf(1, "Unable to read bolt data from %s\n", path.c_str());
        }
    }
    SaveFeedback_c feedback;
    if (!read) return 0;
    const bool areAssembliesSaved = bolts().SaveDatabase("QZ_PROFDB", "assdb.db", catalogs::AssemblyTable, 1, feedback);
    return bolts().SaveDatabase("QZ_PROFDB", "screwdb.db", catalogs::ScrewTable, 1, feedback) && areAssembliesSaved;
}

std::vector<std::string> listPrinters(const dotcatPrinterList_t&) {
    std::vector<std::string> names = plotdip_device_names();
    std::erase(names, "");
    return names;
}

void putPrinter(const std::string& name, int i, dotcatPrinterList_t& record) {
    dotWrite(record.names[i], name);
    PlotDeviceEntry device;
    if (!plotdip_device_fields(name, device)) return;
    dotWrite(record.commands[i], dotRead(device.command_string));
    dotWrite(record.extensions[i], dotRead(device.extension));
    record.widths[i] = device.size_b;
    record.heights[i] = device.size_h;
}

}  // namespace

int dotcatExportEnumerateBolts(dotcatBoltList_t* list) {
    return dotServe([](dotcatBoltList_t& record) { return dotcatEnumerate<Bolt_s>(record, listBolts, putBolt); }, list);
}
int dotcatExportBoltAssemblyToFile(dotcatBoltAssemblyExport_t* record) { return dotServe(writeAssembly, record); }
int dotcatExportImportBoltAssembliesFromFolder(const char* folder) { return dotServeModel(readAssemblies, folder); }
int dotcatExportEnumeratePrinters(dotcatPrinterList_t* list) {
    return dotServe([](dotcatPrinterList_t& record) { return dotcatEnumerate<std::string>(record, listPrinters, putPrinter); }, list);
}
