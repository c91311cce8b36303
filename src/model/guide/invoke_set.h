// Modules of scripts that other scripts call by number, without knowing who answers. A call is two events to
// the invoke spaces: one to validate it (1114) and, unless somebody objects, one to run it (1115). Modules may
// call modules. Outside a call there are no parameters, and results are dropped.
#pragma once

#include "framework/bytes/binary_param_set.h"
#include "model/game_area.h"

class Invoke_Set : public GameArea<Invoke_Set> {
public:
    // False when the call was refused. An objection while the module runs comes too late.
    bool runSingleModule(int moduleId, const BinaryParamSet& params, BinaryParamSet& returns);

    // Of the innermost call.
    const BinaryParamSet* getCurrentModuleParams() const { return current.params; } // null outside a call
    BinaryParamSet* getCurrentModuleReturnParams() { return current.returns; }      // the same
    bool isCurrentModuleValid() const { return current.valid; }
    const Proto::BinaryParam* findCurrentModuleParam(u16 id) const;
    void setCurrentModuleValidityResult(bool valid) { current.valid = valid; }
    void setCurrentModuleReturnValue(const BinaryParamSet& values);
    void setCurrentModuleReturnValueKey(const Proto::BinaryParam& param);
    void clearCurrentModuleReturnValueKey(u16 id);

private:
    struct Call {
        const BinaryParamSet* params = nullptr;
        BinaryParamSet* returns = nullptr;
        bool valid = false;
    };

    Call current;
};
