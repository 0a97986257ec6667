/*
 * Passes the work of an object on to a comparer that it owns, so that callers need only the name
 * of that class. The switches merely store settings there, so they have to be set before Compare
 * or CompareNamed runs to count in it. The lists of moved and new parts are references into the
 * comparer and end with the object. What was sent is remembered by free functions, without any
 * comparer.
 */
#include "exchange/api/next_file.h"

#include "exchange/next_file/comparer.h"
#include "exchange/next_file/sent_parts.h"

qzNextFile_c::qzNextFile_c(bool tellsProfiles) : comparer(std::make_unique<next_file::Comparer_c>(tellsProfiles)) {}
// Has to stand here, where the comparer's type is complete: unique_ptr can't delete what is only
// declared.
qzNextFile_c::~qzNextFile_c() = default;

void qzNextFile_c::TakeSeriesOfLastFile(Series_e series) { comparer->takesSeries = series; }
void qzNextFile_c::HasAxesAlone() { comparer->hasAxesAlone = true; }
void qzNextFile_c::TellsNames() { comparer->tellsNames = true; }
void qzNextFile_c::TellsClasses() { comparer->tellsClasses = true; }
void qzNextFile_c::SetSender(const qzSender_s& who) { comparer->SetSender(who); }
void qzNextFile_c::HasMembersAlone() { comparer->hasPlates = false; }

void qzNextFile_c::RememberSent(const Ids_t& parts) { next_file::rememberSent(parts, next_file::SentAs_e::File); }
void qzNextFile_c::RememberCopied() {
    next_file::rememberSent(next_file::partsInModel(), next_file::SentAs_e::Copy);
    qzRenewSender();
}
std::vector<qzKnownLine_s> qzNextFile_c::KnownLines() { return next_file::Comparer_c::KnownLines(); }

std::string qzNextFile_c::Compare() { return comparer->Compare(); }
std::string qzNextFile_c::CompareNamed(const std::string& source, const std::vector<qzMovedPart_s>& elsewhere, const Ids_t& leftOut,
                                       const Ids_t& staying) {
    return comparer->CompareNamed(source, elsewhere, leftOut, staying);
}
const Ids_t& qzNextFile_c::GetMovedParts() const { return comparer->movedParts; }
const Ids_t& qzNextFile_c::GetNewParts() const { return comparer->parts; }
bool qzNextFile_c::HasParts() const { return comparer->hasParts; }
