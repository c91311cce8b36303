// Movements of widgets: the descriptors that scripts make lists of, the commands that play them, nodes that
// show a path, and a little geometry.
#include "scriptapi/commands.h"
#include "scriptapi/functions.h"
#include "scriptapi/point2d.h"
#include "ui/actions/ui_actions.h"
#include "ui/widgets/zel_routed_node.h"

#include <cmath>

using engine::Vec2;
using scriptapi::needsName;
using Name = UIManager::Name;

namespace {

// Descriptors. A maker is its type, and the field that each of its arguments goes to. The others stay 0.

using Descriptor = UIActionVeskData;
using Type = UIActionType;

// Ties one script argument to one number of the descriptor. The member pointer is a template
// argument, so the choice of field costs nothing at run time. Given is the type that the script's
// argument has: Reverse takes a bool and stores 0 or 1, while the plain fields take an int.
// describe relies on the pair Argument and put, so another kind of field has to offer both, as
// Points does.
template<i32 Descriptor::*field, class Given = int> struct Into {
    using Argument = Given;
    static void put(Descriptor& descriptor, Given value) { descriptor.*field = value; }
};
using Time = Into<&Descriptor::time>;
using Form = Into<&Descriptor::targetType>;
using P1 = Into<&Descriptor::p1>;
using P2 = Into<&Descriptor::p2>;
using P3 = Into<&Descriptor::p3>;
using Reverse = Into<&Descriptor::reverse, bool>;
// A descriptor holds numbers, so a list of points can't go into it. The list is handed to
// UIManager and its index is kept in p1. A maker that uses Points therefore can't use P1 as well,
// since the later of the two would overwrite the earlier; further values start at P2.
struct Points {
    using Argument = const std::vector<Point2D>&;
    static void put(Descriptor& descriptor, Argument given) {
        std::vector<Vec2> points;
        for (const Point2D& point : given)
            points.emplace_back(point.x, point.y);
        descriptor.p1 = UIManager::getInstance().createPoint2DIndex(std::move(points));
    }
};

// The order of Fields is the order in which a script passes its arguments, and each argument's
// type comes from its field. For example, describe<Type::move, Time, Form, P1, P2, Reverse>(500,
// 0, 30, 40, true) gives time 500, targetType 0, p1 30, p2 40 and reverse 1, with p3 left at 0.
template<Type type, class... Fields> Descriptor describe(typename Fields::Argument... arguments) {
    Descriptor descriptor{.type = i32(type)};
    (Fields::put(descriptor, arguments), ...);
    return descriptor;
}
// Pairs a script name with the instance of describe for this type and these fields, so a plain
// movement needs just a row in the table and no function of its own.
template<Kelm::Literal name, Type type, class... Fields> constexpr ScriptFunction maker() {
    return script<name, &describe<type, Fields...>>();
}

// The script passes three separate points. They become one list in the order first, second, end,
// and p1 holds its index.
Descriptor r_CreateBezier(int time, int form, Point2D first, Point2D second, Point2D end) {
    return describe<Type::bezier, Time, Form, Points>(time, form, {first, second, end});
}
// The speed goes to p2, because p1 is taken by the index of the points.
Descriptor r_CreateAccelerateBezier(int time, int form, Point2D first, Point2D second, Point2D end, int speed) {
    return describe<Type::acceleratedBezier, Time, Form, Points, P2>(time, form, {first, second, end}, speed);
}

// Routed nodes

void r_CreateRoutedNode(Name name, Name parent, const Descriptor& path, Point2D start, int count) {
    // The lambda refers to the arguments of this call, so it has to run before create returns.
    UIManager::getInstance().create(name, parent, UINodeType::routedNode, [&] {
        // The path is turned into an interval as for a sprite, though the node itself is a routed
        // one. The start comes in thousandths: 1500 becomes 1.5.
        return ZelRoutedNode::create(turnUIActionVeskDataToKxActionInterval(path, UINodeType::sprite), count,
                                     Vec2(start.x, start.y) / 1000.0f);
    });
}

void r_SetRoutedNodePointDisplay(Name name, int first, int last) { // scripts count from 1
    // The range 1 to 5 becomes 0 to 4. The sum saturates, so the lowest int stays where it is
    // instead of overflowing.
    onWidget<&ZelRoutedNode::setDisplayIndex>(name, saturatedSum(first, -1), saturatedSum(last, -1));
}

// Geometry

int r_GetPointLength(int x1, int y1, int x2, int y2) {
    // The first operand is made a double before the subtraction, so coordinates far apart can't
    // overflow an int. The length is cut, not rounded: from (0, 0) to (1, 1) is 1.41, which gives
    // 1.
    return truncateTo<int>(std::hypot(double(x1) - x2, double(y1) - y2));
}

// So many percent of the way from a to b, and so many to the left of it.
Point2D r_GetRelativelyPointFrom2Point(Point2D a, Point2D b, int along, int side) {
    const Vec2 way(b.x - a.x, b.y - a.y);
    // With a = (0, 0), b = (100, 0), along = 50 and side = 10, way is (100, 0) and its left turn
    // (0, 100), so the point is (50, 10). Nothing is clamped: an along of 150 lies beyond b, and a
    // negative side lies to the right. If a and b are equal, the result is a.
    const Vec2 point = Vec2(a.x, a.y) + (way * float(along) + Vec2(-way.y, way.x) * float(side)) / 100.0f;
    return {point.x, point.y};
}

// The angle is that of the way from b to a, in whole degrees from -180 to 180. With b at the
// origin, a = (1, 0) gives 0, and a = (0, 1) gives 90.003, which is cut to 90. Equal points give
// 0.
int r_GetAngleBetween2Point(Point2D a, Point2D b) {
    constexpr double halfTurn = 3.1415; // a little less than pi, so that whole angles survive the cut
    return truncateTo<int>(std::atan2(a.y - b.y, a.x - b.x) / halfTurn * 180);
}

int r_CoordinateValueConversion(int value) { return value; }

}

// The fields of a row must stand in the order of the script's arguments. Most of them are ints, so
// swapping two still compiles but mixes up the values. Repeat has no time and starts at P1. Orbit
// fills reverse with a whole int, where the other rows limit it to 0 or 1.
const ScriptTable actionFunctions{
    spaces(0, 3, 10),
    {
        maker<"CreateUIActionDelayTime", Type::delay, Time>(),
        maker<"CreateUIActionMove", Type::move, Time, Form, P1, P2, Reverse>(),
        maker<"CreateUIActionRotate", Type::rotate, Time, Form, P1, Reverse>(),
        maker<"CreateUIActionSkew", Type::skew, Time, Form, P1, P2, Reverse>(),
        maker<"CreateUIActionScale", Type::scale, Time, Form, P1, P2, Reverse>(),
        maker<"CreateUIActionFateIn", Type::fadeIn, Time>(),
        maker<"CreateUIActionFateOut", Type::fadeOut, Time>(),
        maker<"CreateUIActionFateTo", Type::fadeTo, Time, P1>(),
        maker<"CreateUIActionTint", Type::tint, Time, Form, P1, P2, P3, Reverse>(),
        maker<"CreateUIActionRepeat", Type::repeat, P1, Into<&Descriptor::p2, bool>>(),
        maker<"CreateAccelerationUIAction", Type::acceleratedMove, Time, Form, P1, P2, P3>(),
        SCRIPT_FN(CreateBezier),
        maker<"CreateKxCardinalSpline", Type::cardinalSpline, Time, Form, Points, P2>(),
        maker<"CreateCatmullRomSplines", Type::catmullRom, Time, Form, Points>(),
        SCRIPT_FN(CreateAccelerateBezier),
        maker<"CreateAccelerateKxCardinalSpline", Type::acceleratedSpline, Time, Form, Points, P2, P3>(),
        maker<"CreateAccelerateCatmullRomSplines", Type::acceleratedCatmullRom, Time, Form, Points, P2>(),
        maker<"CreateShakyUIAction", Type::shake, Time, P1, P2, P3>(),
        maker<"CreateProgressBarValueChangeUIAction", Type::progressBar, Time, P1, P2>(),
        maker<"CreateUIActionScrollViewContainMove", Type::scroll, Time, P1, P2>(),
        maker<"CreateUIActionProgressTimerProgressFromTo", Type::progressTimer, Time, P1, P2>(),
        maker<"CreateOrbitCameraUIAction", Type::orbit, Time, P1, P2, P3, Into<&Descriptor::reverse>>(),
        maker<"CreateUIActionEase", Type::ease, P1, P2, P3>(),
        maker<"CreateZelCardinalSpline", Type::chordSpline, Time, Form, Points, P2>(),

        deferred<"SetUINodeAction", &setUINodeAction>(),
        deferred<"StopUINodeAction", &UIManager::stopUINodeAction>(),
        deferred<"RemoveUIActionByTag", &UIManager::removeUIActionByTag>(),
        deferred<"PlayListFrame", &playListFrame>(),
        DEFERRED(CreateRoutedNode, needsName),
        DEFERRED(SetRoutedNodePointDisplay),

        SCRIPT_FN(GetPointLength),
        SCRIPT_FN(GetRelativelyPointFrom2Point),
        SCRIPT_FN(GetAngleBetween2Point),
        SCRIPT_FN(CoordinateValueConversion),
    },
};
