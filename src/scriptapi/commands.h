// Makes script functions out of the operations of the game.
//
//     script<"GetNodeZ", on<&UIManager::getNodeZ>>(),  // at once
//     deferred<"SetPosZ", &UIManager::setPosZ>(),      // SetPosZ(delay in ms, name, z)
//     DEFERRED(SetLabelText),                          // the same with the function r_SetLabelText
//
// What only hands its arguments to one widget needs no function of its own:
//
//     deferred<"SetInputLabelRule", onWidget<&YudTextFieldTTFWithCursor::setInputRule>>(),
//     deferred<"SetLayerTouch", onWidget<&ZelLayerColor::setTouchEnabled, UINodeType::layer>>(), // that kind alone
//     script<"GetButtonTouchHoldCount", onWidget<&ZelButton::getTouchHoldCount>>(), // 0 without the widget
//
// A member function is called on the singleton of its class. A deferred command only copies its
// arguments. The operation runs on a later frame, after its delay.
#pragma once

#include "bindings/functions.h"
#include "ui/manager/ui_manager.h"
#include "ui/tasks/delay_task_group_manage.h"

// Whole numbers of the scripts that stand for fractions. As arguments they are read as the float that
// they mean; as results, Percent{0.5f} is 50.
template<int parts, bool pixels = false> struct Fraction {
    float value = 0;
    operator float() const { return value; }
};
using Percent = Fraction<100>;
using Thousandths = Fraction<1000>;
using Seconds = Fraction<1000>;           // given in milliseconds
using MilliPixels = Fraction<1000, true>; // means points

// Scripts say 0 for across, and anything else for down.
namespace bindings {
template<> struct Kind<UIManager::Axis> {
    static constexpr const char* name = "int";
    static UIManager::Axis read(lua_State* state, int index) {
        return readLua<int>(state, index) == 0 ? UIManager::horizontal : UIManager::vertical;
    }
};
template<int parts, bool pixels> struct Kind<Fraction<parts, pixels>> {
    static constexpr const char* name = "int";
    static Fraction<parts, pixels> read(lua_State* state, int index) {
        const float value = float(readLua<int>(state, index)) / parts;
        return {pixels ? PixelToPoint(value) : value};
    }
    static void push(lua_State* state, float value) {
        pushLua(state, truncateTo<int>(std::round((pixels ? PointToPixel(value) : value) * parts)));
    }
};
}

namespace scriptapi {

template<auto operation> struct On { // a plain function is called as it is
    static constexpr auto call = operation;
};
template<class Owner, class R, class... A, R (Owner::*operation)(A...)> struct On<operation> {
    static constexpr std::decay_t<R> call(A... arguments) {
        return (Owner::getInstance().*operation)(std::forward<A>(arguments)...);
    }
};
template<class Owner, class R, class... A, R (Owner::*operation)(A...) const> struct On<operation> {
    static constexpr std::decay_t<R> call(A... arguments) {
        return (Owner::getInstance().*operation)(std::forward<A>(arguments)...);
    }
};

template<class Method> struct OnWidget;
template<class Widget, class R, class... A> struct OnWidget<R (Widget::*)(A...)> {
    template<auto method, UINodeType... kinds> static std::decay_t<R> call(UIManager::Name name, A... arguments) {
        std::conditional_t<std::is_void_v<R>, bool, std::decay_t<R>> result{};
        const auto use = [&](Widget& widget) {
            if constexpr (std::is_void_v<R>)
                (widget.*method)(arguments...);
            else
                result = (widget.*method)(arguments...);
        };
        if constexpr (sizeof...(kinds) == 0)
            UIManager::getInstance().with<Widget>(name, use);
        else
            UIManager::getInstance().withKind<Widget, kinds...>(name, use);
        return std::decay_t<R>(result);
    }
};
template<class Widget, class R, class... A> struct OnWidget<R (Widget::*)(A...) const> : OnWidget<R (Widget::*)(A...)> {
};

enum Rules : unsigned {
    needsName = 1,    // nothing happens without a name for the widget
    endsNextTick = 2, // keeps its task group one frame longer
};

// Scripts give whole numbers where the operation takes fractions.
template<class T> using Given = std::conditional_t<std::is_same_v<std::decay_t<T>, float>, int, std::decay_t<T>>;

template<Kelm::Literal name, unsigned rules, auto operation> struct Later;
template<Kelm::Literal name, unsigned rules, class R, class... A, R (*operation)(A...)>
struct Later<name, rules, operation> {
    static void call(int delayMs, Given<A>&&... arguments) {
        auto command = [arguments = std::make_tuple(std::move(arguments)...)] {
            if constexpr (rules & needsName)
                if (std::get<0>(arguments).empty())
                    return;
            std::apply(operation, arguments);
        };
        queueCommand(name.text, delayMs, std::move(command),
                     rules & endsNextTick ? FCommandTask::End::nextTick : FCommandTask::End::atOnce);
    }
};

}

template<auto operation> constexpr auto on = +scriptapi::On<operation>::call;

template<auto method, UINodeType... kinds> constexpr auto onWidget =
    +scriptapi::OnWidget<decltype(method)>::template call<method, kinds...>;

template<Kelm::Literal name, auto operation, unsigned rules = 0> constexpr ScriptFunction deferred() {
    return script<name, &scriptapi::Later<name, rules, on<operation>>::call>();
}
#define DEFERRED(X, ...) deferred<#X, &r_##X __VA_OPT__(, ) __VA_ARGS__>()
