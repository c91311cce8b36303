#include "game_test.h"

namespace {

using InvokeTest = GameTest;

TEST_F(InvokeTest, AModuleReadsParametersAndReturnsValues) {
    run(invoke, R"(hear('OnValidateInvokeModule', 1) hear('OnRunInvokeModule', 1, function()
        Note(show{getCurrentInvokeParams(65537), getCurrentInvokeParamPrimary(1), getCurrentInvokeParamPrimary(2),
                  isCurrentInvokeHaveParam(2), isCurrentInvokeHaveParam(3), getCurrentInvokeParams(3)})
        setCurrentInvokeReturnKey(9, {'lost'})
        setCurrentInvokeReturn{[1] = {'old'}, [3] = {'c'}}
        setCurrentInvokeReturnKey(65537, {'x', 'y'})
        setCurrentInvokeReturnKeyPrimary(2, 'z')
        delCurrentInvokeReturnKey(3)
        setCurrentInvokeValidityFailure() -- too late
    end))");
    EXPECT_EQ(value(city, "{runInvokeModule(1, {{'a', 'b'}, {}})}"), "{{{x,y},{z}},true}");
    EXPECT_EQ(heard(), "OnValidateInvokeModule(1) OnRunInvokeModule(1) {{a,b},a,,true,false,{}}");
    EXPECT_EQ(value(city, "{runInvokeModule(2, {})}"), "{{},true}") << "nobody objects";

    run(invoke, "setCurrentInvokeReturn{} setCurrentInvokeReturnKey(1, {}) delCurrentInvokeReturnKey(1)");
    EXPECT_EQ(value(invoke, "isCurrentInvokeHaveParam(1)"), "false");
    EXPECT_EQ(value(city, "{runInvokeCustomInstance(1, {})}"), "{{},false}");
    run(city, "directRunInvokeCustomInstance(1)");
    EXPECT_EQ(heard(), "");
}

TEST_F(InvokeTest, ARefusedModuleLeavesItsCallerAsItWas) {
    run(invoke, R"(
        hear('OnValidateInvokeModule', 2, function()
            setCurrentInvokeReturnKeyPrimary(1, 'no ' .. getCurrentInvokeParamPrimary(1))
            setCurrentInvokeValidityFailure()
        end)
        hear('OnRunInvokeModule', 2)
        hear('OnValidateInvokeModule', 1, function() Note(show{runInvokeModule(2, {{'inner'}})}) end)
        hear('OnRunInvokeModule', 1, function() setCurrentInvokeReturnKey(1, getCurrentInvokeParams(1)) end))");
    EXPECT_EQ(value(city, "{runInvokeModule(1, {{'outer'}})}"), "{{{outer}},true}");
    EXPECT_EQ(heard(), "OnValidateInvokeModule(1) OnValidateInvokeModule(2) {{{no inner}},false}OnRunInvokeModule(1) ");
}

}
