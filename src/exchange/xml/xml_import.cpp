/*
 * Imports a model file as new parts. Parameters of the macro give the file name and the origin;
 * the text is read into part records, which are sorted and then handed to qzMakeParts inside the
 * plane at that origin. A file that cannot be read ends the import before the first part is made.
 */
#include <algorithm>
#include <cstdio>
#include <limits>
#include <utility>

#include "base/messages/message_dialogs.h"
#include "corpa/store/guid.h"
#include "exchange/api/outcome.h"
#include "exchange/api/parameters.h"
#include "exchange/api/parts.h"
#include "exchange/api/points.h"
#include "exchange/exchange_formats.h"
#include "exchange/xml/xml_document.h"
#include "fundora/log.h"

namespace {

// The file has the largest first. Numbering goes by the order in which parts are made: so they get the marks that they have at the sender.
void sortAsMade(std::vector<qzXMLPart_c>& parts) {
    // Sorts by number, then by GUID. A part without a number (0) gets the largest int and so
    // follows the numbered ones. A GUID counts only if the upper half of byte 6 is 7, the version
    // that starts with a time; the others share an empty one, and the stable sort keeps their file
    // order.
    std::ranges::stable_sort(parts, {}, [](const qzXMLPart_c& part) {
        const auto guid = model::store::Guid_s::Parse(part.guid);
        const bool tellsTime = guid.bytes[6] >> 4 == 7;
        return std::pair(part.number ? part.number : std::numeric_limits<int>::max(), tellsTime ? guid : model::store::Guid_s());
    });
}

}  // namespace

int qz_xml_import(int macro) {
    const std::string name = qzTextParameter("file", macro);
    if (name.empty()) return qzFail(qzNoFileName);
    std::string path, why = "the file cannot be read";
    const std::optional<std::string> text = qz_open_model_file(name, path);
    bool isUnitKnown = true;
    std::optional<std::vector<qzXMLPart_c>> parts = text ? qzReadXMLParts(*text, why, isUnitKnown) : std::nullopt;
    if (!parts) return qzFailToRead(path, why);

    sortAsMade(*parts);
    const geometry::SystemScope plane(qz_plane_at(qzOriginParameter(macro)));
    const qzPlan_c plan(macro);
    const int made = qzMakeParts(*parts, qzCreatePartFromXML);
    logPrintf(1, "Imported %d parts \n", made);
    if (!isUnitKnown) msgShowMessageDialog("dialog_err", "file_with_unknown_unit");
    const auto incomplete = std::ranges::count(*parts, true, &qzXMLPart_c::hasLost);
    if (incomplete)
        logPrintf(1, "Warning: what other parts cut away or add is not imported. Parts that had some of it: %d\n", int(incomplete));
    // 10 of 10 parts made still passes false if one of them is incomplete.
    return qzFinishImport(made == std::ssize(*parts) && !incomplete);
}
