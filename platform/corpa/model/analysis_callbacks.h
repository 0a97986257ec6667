#pragma once

// The road from the model library to the analysis library, relayed by the application. Each body is the answer without one.

#include <span>
#include <string>
#include <utility>
#include <vector>

#include "corpa/records/object.h"
#include "geometry/plain.h"

namespace model {

struct CopiedParts_s {
    struct Part_s {
        int original, copy;
        bool runsBack;  // its ends have changed places
    };
    std::vector<Part_s> parts;
    geoMatrix4x3_t by;
};

class ModelAnalysisCB_i {
public:
    virtual ~ModelAnalysisCB_i() = default;

    static bool RegisterModelAnalysisCB(ModelAnalysisCB_i*);  // kept, never deleted; false for null

    virtual int AnalysisOp01(int /*id*/) { return 0; }                                // number of an analysis object
    virtual bool AnalysisOp02(int /*kind*/, int /*part*/, double&) { return false; }  // result of the active analysis model
    virtual std::string AnalysisOp03(int /*part*/) { return {}; }                     // design group
    virtual Ids_t AnalysisOp04(int /*physicalPart*/) { return {}; }                   // its analysis parts
    virtual int AnalysisOp05(int /*analysisPart*/) { return 0; }                      // its physical part
    virtual bool AnalysisOp06(int /*fromPart*/, int /*toPart*/) { return false; }  // a part was divided: the new piece has its properties
    virtual bool AnalysisOp07(int /*kept*/, int /*gone*/) { return false; }        // two parts were combined
    virtual Ids_t AnalysisOp08(int /*part*/) { return {}; }                        // loads on a part
    virtual Ids_t AnalysisOp09(int /*load*/) { return {}; }                        // parts under a load
    virtual std::vector<Vector_c> AnalysisOp10(int /*analysisObject*/) { return {}; }  // its points
    virtual bool AnalysisOp11() { return false; }                                      // are there analysis models?
    virtual bool AnalysisOp12(int /*part*/, int /*analysisModel*/) { return false; }   // is the part in it? 0: in any
    virtual std::string AnalysisOp13(int /*analysisModel*/) { return {}; }             // its name
    virtual int AnalysisOp14() { return 0; }                                           // load modelling code
    virtual bool AnalysisOp15(int /*code*/) { return false; }
    virtual bool AnalysisOp16(int /*analysisObject*/, const std::string& /*property*/, std::string&) { return false; }
    virtual void AnalysisOp17(std::span<const int>) {}                                         // these changed: results are out of date
    virtual void PartTurned(int /*part*/, const geoMatrix4x3_t& /*by*/, bool /*runsBack*/) {}  // runsBack: its ends have changed places
    virtual void PartsCopied(std::span<const CopiedParts_s>) {}                                // all that one command has copied
};

ModelAnalysisCB_i& analysisCallbacks();  // the registered object, else a neutral one

}  // namespace model
