#include "model/guide/invoke_set.h"

#include "framework/scoped_value.h"
#include "script/triggers/events.h"

bool Invoke_Set::runSingleModule(int moduleId, const BinaryParamSet& params, BinaryParamSet& returns) {
    const Kelm::ScopedValue call(current, {&params, &returns, true});
    tellScripts(OnValidateInvokeModuleMsg(moduleId));
    if (!current.valid)
        return false;
    tellScripts(OnRunInvokeModuleMsg(moduleId));
    return true;
}

const Proto::BinaryParam* Invoke_Set::findCurrentModuleParam(u16 id) const {
    return current.params ? current.params->findParam(id) : nullptr;
}

void Invoke_Set::setCurrentModuleReturnValue(const BinaryParamSet& values) {
    if (current.returns)
        *current.returns = values;
}

void Invoke_Set::setCurrentModuleReturnValueKey(const Proto::BinaryParam& param) {
    if (current.returns)
        current.returns->replaceParam(param);
}

void Invoke_Set::clearCurrentModuleReturnValueKey(u16 id) {
    if (current.returns)
        current.returns->eraseParam(id);
}
