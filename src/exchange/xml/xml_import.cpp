#include <algorithm>
#include <cstdio>

#include "base/messages/message_dialogs.h"
#include "exchange/api/outcome.h"
#include "exchange/api/parameters.h"
#include "exchange/api/parts.h"
#include "exchange/api/points.h"
#include "exchange/exchange_formats.h"
#include "exchange/xml/xml_document.h"
#include "fundora/log.h"

int qz_xml_import(int macro) {
    const std::string name = qzTextParameter("file", macro);
    if (name.empty()) return qzFail(qzNoFileName);
    std::string path, why = "the file cannot be read";
    const std::optional<std::string> text = qz_open_model_file(name, path);
    bool isUnitKnown = true;
    const std::optional<std::vector<qzXMLPart_c>> parts = text ? qzReadXMLParts(*text, why, isUnitKnown) : std::nullopt;
    if (!parts) return qzFailToRead(path, why);

    const geometry::SystemScope plane(qz_plane_at(qzOriginParameter(macro)));
    const qzPlan_c plan(macro);
    const int made = qzMakeParts(*parts, qzCreatePartFromXML);
    logPrintf(1, "Imported %d parts \n", made);
    if (!isUnitKnown) msgShowMessageDialog("dialog_err", "file_with_unknown_unit");
    const auto incomplete = std::ranges::count(*parts, true, &qzXMLPart_c::hasLost);
    if (incomplete)
        logPrintf(1, "Warning: what other parts cut away or add is not imported. Parts that had some of it: %d\n", int(incomplete));
    return qzFinishImport(made == std::ssize(*parts) && !incomplete);
}
