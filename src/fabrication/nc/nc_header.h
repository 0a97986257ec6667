#pragma once

// The block "ST": who the part is, how many of it are needed, and the measures of its profile.

#include <span>
#include <string>

#include "corpa/records/object.h"
#include "fabrication/nc/nc_part.h"
#include "fabrication/nc/nc_run_record.h"

struct ncHeaderRequest_t {
    const ncRunRecord_t& record;
    std::string fileName, piece;
    std::span<const int> written;  // the parts of this run
    bool allParts;
    int told = 0;  // the piece whose phase and attributes the header tells, as its like may have others; 0: the one that is drawn
};

std::string NcHeaderBlock(const ncPart_t&, const ncHeaderRequest_t&);
Ids_t NcAlike(int id);  // parts or assemblies that share its position
int NcPartQuantity(int part, const ncHeaderRequest_t&);
bool NcRoundsWidth(const ncPart_t&);                         // of plates: the outlines follow
bool NcResolveTextPlaceholder(int part, std::string& text);  // "<<ATTRIBUTE>>" becomes its value
