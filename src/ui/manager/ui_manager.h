// The registry through which the scripts build and drive the user interface. Every widget stands
// under a name that a script chose, and every later command names it again. The root layers of the
// scene (UIGame::getRoot) serve as parents without being registered.
//
// An unknown name does nothing and answers 0, false, null or nothing. A widget that has died, however
// it came about, counts as unknown.
//
// Positions and sizes are in thousandths of a pixel unless something else is said, scales and shares
// in percent, angles in degrees.
#pragma once

#include "engine/scene/node.h"
#include "framework/service/service.h"
#include "script/vesk_game.h"
#include "ui/units.h"
#include "ui/zel_widget_listener.h"

#include <functional>
#include <map>
#include <memory_resource>
#include <optional>
#include <set>
#include <unordered_map>

class ZelLabelTTF;
class VeskMessage;

enum class UINodeType {
    button = 0,
    sprite = 1,
    label = 2,
    armature = 4,
    particles = 6,
    pictureLabel = 7,
    scrollView = 8,
    progressBar = 9,
    inputLabel = 10,
    roleHead = 11,
    pageView = 12, // and page list view
    ground = 13,
    cityView = 14,
    layer = 15,
    cityBuilding = 16,
    progressTimer = 17,
    cityGround = 18,
    live2dHead = 20,
    drawNode = 21,
    clippingNode = 22,
    maskedSprite = 23,
    richText = 24,
    tileView = 25,
    diffusionLine = 26,
    routedNode = 27,
};

// What can happen to a widget. The scripts give each an event id of their own, and use further numbers.
enum UIEventType : int {
    touchUpInside = 0, // a click
    touchDown = 1,
    dragEntered = 2,
    dragLeft = 3,
    dragEnded = 4,
    pageTurned = 5,
    touchUpOutside = 6,
    longTouch = 7,
    movieDistanceReached = 8, // of a progress bar
    editingBegan = 9,
    editingEnded = 10,
};

// What the scripts have attached to a widget. Its node leads here through Node::info.
struct UINodeInfo : engine::Object {
    std::string name;
    engine::Weak<engine::Node> node;
    UINodeType type{};
    std::string parentName;    // by which the parent was found
    std::string listFrameName; // of a sprite made from a list frame
    int answerPriority = 0;
    std::map<int, int> eventIds; // by UI event type
    std::set<int> forbiddenEvents;
    std::set<int> functions; // marks of the scripts, such as "takes part in this drag"
    std::vector<Kelm::TinyBinary> customData;
    std::map<std::string, Kelm::TinyBinary> stringCustomData;
    std::vector<std::string> boundTimers;            // end with the widget
    float clickDelay = -1, remainingClickDelay = -1; // seconds, of a button; -1: none
    bool isWatched = false;

    bool is(std::same_as<UINodeType> auto... kinds) const { return ((type == kinds) || ...); }
    static UINodeInfo* of(const engine::Node* node); // null: not registered
};

class UIManager : public Kelm::Singleton<UIManager>, ZelWidgetListener {
public:
    using Node = engine::Node;
    using Vec2 = engine::Vec2;
    using Name = const std::string&;    // of a widget
    using AnyName = const std::string&; // of a widget or a root layer

    // Look-up.
    UINodeInfo* getNodeInfoFromName(Name name);
    Node* getNode(AnyName name);
    bool getUIObjectIsExist(Name name) { return getNodeInfoFromName(name); }
    std::string getUIObjectFather(Name name);
    bool getUIObjectIsVisiable(Name name);
    int getNodeZ(Name name);
    std::vector<std::string> getNodeAllChildren(AnyName owner, bool recursive);
    // The widget of that name when it is one of these classes: with<ZelButton>(name, [](ZelButton& b) {...}).
    // Answers whether there was one.
    template<class... Widgets, class Call> bool with(Name name, Call call) {
        const UINodeInfo* info = getNodeInfoFromName(name);
        const engine::Ref<Node> node(info ? info->node.get() : nullptr); // lives until the call is over
        const auto tryOne = [&]<class Widget>(Widget* widget) {
            if (widget)
                call(*widget);
            return widget != nullptr;
        };
        return node && (tryOne(dynamic_cast<Widgets*>(node.get())) || ...);
    }

    // The same when it was also made as one of these kinds, for classes that others derive from.
    template<class Widget, UINodeType... kinds, class Call> bool withKind(Name name, Call call) {
        const UINodeInfo* info = getNodeInfoFromName(name);
        return info && info->is(kinds...) && with<Widget>(name, call);
    }

    // Registration. A name denotes its newest widget: an older one goes, with all that stands on it.
    // It goes before `make` is called, which may answer null.
    UINodeInfo* create(Name name, Name parentName, UINodeType type, const std::function<engine::Ref<Node>()>& make);
    UINodeInfo* createNewUINode(engine::Ref<Node> node, Name name, Name parentName, UINodeType type);
    UINodeInfo* registerUINodeToParent(Name name, Name parentName, engine::Ref<Node> node, UINodeType type);
    // Takes the widget from its parent, for `attach` to put it on some part of the owner. Refused unless
    // both are registered, and when the owner stands on the widget.
    bool moveUnder(Name name, Name owner, const std::function<void(engine::Ref<Node>)>& attach);
    bool refatherUINode(Name name, Name newParentName); // likewise
    std::string getOnlyStr();                           // a name that nobody has had in this process

    // Removal. Without removeNode only the widgets that stand on it go, as always with a root layer. A masked
    // sprite then keeps its mask, which only loses its name.
    void removeUINode(AnyName name, bool removeNode);
    void delNode(Node* node, bool detach) override;
    void delClildNode(Node* node, bool cleanChildren);
    void delSingleNodeData(Name name);
    void clearAll(); // an empty interface on a new scene, without pictures, sounds, timers or pending commands
    // From clearAll() until the old scene has gone: the new one carries on where that one stood.
    bool rebuilding = false;

    // Attached data.
    void setUINodeEventId(Name name, int eventType, int eventId);
    void forbitControlEvent(Name name, int eventType, bool forbid);
    void setUINodeCustom(Name name, std::vector<Kelm::TinyBinary> data);
    std::vector<Kelm::TinyBinary> getUINodeCustomData(Name name);
    void setUINodeStringCustomData(Name name, const std::string& key, const Kelm::TinyBinary& value);
    const Kelm::TinyBinary* getUINodeStringCustomData(Name name, const std::string& key); // null: absent
    void bindTimerToUINode(const std::string& timerName, Name name);                      // unknown: ends the timer
    void addUIObjectFunction(Name name, int function);
    void delUIObjectFunction(Name name, int function);
    void setUIObjectFunction(Name name, const std::vector<int>& functions);
    std::vector<int> getUIFunction(Name name); // ascending
    bool getIsHasUIFunction(Name name, int function);
    static bool getIsHasUIFunction(const Node* node, int function);
    void setButtonClickDelay(Name name, int ms);
    void setButtonAnswerPriority(Name name, int priority); // lower ones are asked first
    void addAnswerPriority(Name name, int delta);

    int createPoint2DIndex(std::vector<Vec2> points); // from 1
    std::vector<Vec2> getPoint2DByIndex(int index);   // once

    // Events of the widgets, on their way to the scripts.
    void processUIKeyEvent(Name name, int eventType);
    void processUIObjectCustomEvent(Name name, int eventType); // of a button, faked by a script
    void processUIKeyEvent(const Node& node, int eventType);   // nothing when it isn't registered
    void processProgressbarMovieDistance(Name name);
    void setDragConnectionUIFunction(int function) { dragFunction = function; } // -1: no drag
    void setDragUINode(const Node* node) override;
    const std::string& getDragUINode() const { return dragNode; }
    void dragMove(Vec2 previous, Vec2 current) override;
    void dragMoveEnd(Vec2 location) override;
    const std::string& getCurCustomMouseUINode() const { return currentMouseNode; } // whose event came last
    Vec2 currentTouchPosition{0}; // in the world, of the last touch on a widget

    // Events of the game.
    void processCustomEvent(int id, std::vector<Kelm::TinyBinary> data, const VeskMessageParams& params);
    const std::vector<Kelm::TinyBinary>& getCurCustomData() const { return currentCustomData; }
    void triggerTimer(int eventId, const VeskMessageParams& params);
    void triggerSystemKeyPadEvent(int signal); // 1: back, 2: menu
    void coolDownUpdate(int id);
    void beginNovice(int step);
    void finishNovice(int step);

    // Creation. Each makes a widget of one kind on its parent. Without the parent nothing changes. Without
    // picture, font or table row nothing is made, but an older widget of that name has gone. Font sizes are in pixels.
    void createUINodeButton(Name name, Name parent, const std::string& picture, const std::string& title,
                            const std::string& font, float fontSize);
    void createUINodeButtonByResourceTag(Name name, Name parent, const std::string& tag, const std::string& title,
                                         const std::string& fontStyle, float fontSize);
    void createUINodeSprite(Name name, Name parent, const std::string& picture);
    void createUINodeSpriteByResourceTag(Name name, Name parent, const std::string& tag);
    void createUINodeListFrameByResourceTag(Name name, Name parent, const std::string& listFrameName);
    void createUINodeLabel(Name name, Name parent, const std::string& text, const std::string& font, float fontSize);
    void createUINodeLabelByResourceTag(Name name, Name parent, const std::string& text, const std::string& fontStyle,
                                        float fontSize, bool stroke);
    void createPictureLabel(Name name, Name parent, const std::string& text, const std::string& fontFile);
    void createInputLabel(Name name, Name parent, const std::string& fontStyle, float fontSize, int width, int height);
    void createLayer(Name name, Name parent, const std::string& colorName, int width, int height);
    void createDrawNode(Name name, Name parent);
    void createMaskedSprite(Name name, Name parent, const std::string& tag, Name maskName);
    void createMask(Name maskName, Name maskedSprite, const std::string& tag);
    void createDiffusionLine(Name name, Name parent, int lineId, int length, float interval, float perspective,
                             float startAngle, float angleRange); // degrees and seconds
    void addButtonBackGround(Name button, const std::string& tag, int x, int y);

    // Place and look.
    void setUINodePostion(AnyName name, float x, float y); // pixels
    void setAnchorPoint(AnyName name, int x, int y);
    enum Axis { horizontal, vertical };
    void setScale(AnyName name, Axis axis, int percent);
    void setArmatureScale(Name name, Axis axis, int percent);
    void setRotate(AnyName name, int degrees);
    void setSkew(AnyName name, Axis axis, int degrees);
    void setVisible(AnyName name, bool visible);
    void setPosZ(AnyName name, int z);
    void setChildForeFront(AnyName name); // drawn first of its brothers, until one is added or given a z
    // Makes it as large as fits the box, in points. Kind 1: at most `limit`, kind 2: at least.
    void setScaleFitContentSize(AnyName name, float boxWidth, float boxHeight, float limit, int kind);
    void setUIWideHeight(Name name, Axis axis, int size);
    void setOpacity(Name name, int opacity);
    void setColor(Name name, int red, int green, int blue);
    void setLabelColor(Name name, const std::string& colorName);
    void setLabelStrokeColor(Name name, const std::string& colorName);
    void setLabelStrokeSize(Name name, float size);
    void setULabelText(Name name, const std::string& text);
    std::optional<std::string> getLabelText(Name name); // nothing: no label
    void setLabelSize(Name name, int width, int height);
    Vec2 getLabelSize(Name name);
    void setAlignment(Name name, Axis axis, int alignment); // 0: start, 1: middle, 2: end
    void setPictureWaveShow(Name name, int firstGlyphPercent, int waveHeight, int spacing);
    void setFlip(Name name, Axis axis, bool flip);
    void setSpriteState(Name name, int state); // 0: plain, 1: gray, 2: highlighted, 3: both
    void setSpriteBlendFunc(Name name, int mode);
    void setButtonImage(Name name, const std::string& tag);
    void removeUIActionByTag(AnyName name, int tag);
    void stopUINodeAction(Name name, int tag);
    int getUIPos(Name name, Axis axis, bool inWorld);
    Vec2 nodePosConvertToWorldSpaceAR(AnyName name); // points
    int getControlHeightWide(Name name, Axis axis);
    // Puts those children of the widget that carry the function into a row (kinds 0 to 2: from the middle,
    // the left, the right) or a column (3 to 5: from the middle, the top, the bottom).
    void flowArrange(Name name, int function, int kind, int gap);

    // Loading screen: replaces the whole interface between two screens of the game. The scripts hear of
    // its begin and its end, and build the next screen below it.
    void enterLoading(int id, const std::string& pictureTag, bool reloadTables);
    void setReflushDat(bool on) { reloadTables = on; }

    // Sounds. Voices belong to the lines of dialogues.
    void playBackgroundMusic(const std::string& file, bool loop); // nothing when it plays already
    void stopBackgroundMusic();
    void playerSoundEffect(const std::string& file, bool loop);
    unsigned getLastSoundEffectId() const { return lastSoundEffect; }
    void preloadVoice(int dialogueId);
    void releaseAllVoice();
    void playLive2dVoice(Name name, int dialogueId); // without a name nobody moves the lips
    void playLive2dVoiceWithDramaRes(Name name, const std::string& file);
    static int getVoiceTime(int dialogueId); // ms: as long as the lips move for that line; 0: no such line

    // All that a new screen reads anew, but for sounds: they may be playing. What is on the screen stays as it is.
    static void forgetResources();
    static void forgetFiles(); // the same, but the lines of dialogues stay
    void removeUnusedTextures();
    void removeModelConfig(int modelId);

    void update(float dt); // once a frame, after the deferred commands

    // Labels.
    void pushZelLabelTTF(ZelLabelTTF& label); // counts it; from the 42nd in a frame on they draw later

    static float computeDemisionExceptScale() { return engine::Screen::get().fitScale(); }

private:
    friend class Kelm::Singleton<UIManager>;
    UIManager() { ZelWidgetListener::install(this); }
    ~UIManager() override { ZelWidgetListener::install(nullptr); }

    void touchedAt(Vec2 world) override { currentTouchPosition = world; }
    void buttonPressed() override;
    void touchUpInsideLongTime(Node& button) override { processUIKeyEvent(button, longTouch); }
    void editingBegan(Node& field) override { processUIKeyEvent(field, UIEventType::editingBegan); }
    void editingEnded(Node& field) override { processUIKeyEvent(field, UIEventType::editingEnded); }

    Node* getParent(Name name); // for a script that puts something on it
    void watch(UINodeInfo& info);
    template<class Visit> void eachDragButton(Visit visit);
    void beginLoading();
    void endLoading();
    void countFramesOfLoading(float dt);

    struct NameHash { // scripts number their widgets and go through them in order: neighbours stay neighbours
        std::size_t operator()(Name name) const;
    };
    std::pmr::unsynchronized_pool_resource entries; // side by side, since each command looks one up
    std::pmr::unordered_map<std::string, engine::Ref<UINodeInfo>, NameHash> registry{&entries};
    std::size_t nextSweep = 0;                    // at this size the registry forgets the widgets that have died
    std::vector<engine::Ref<UINodeInfo>> watched; // in every frame: those with timers or a running click delay
    std::map<int, std::vector<Vec2>> pointLists;
    int lastPointList = 0;
    unsigned nextOnlyStr = 0;
    int removals = 0, currentRemoval = 0; // for reports

    std::string currentMouseNode, dragNode;
    int dragFunction = -1;
    std::vector<Kelm::TinyBinary> currentCustomData;

    int loadingId = 0;
    std::string loadingPicture;
    float loadingTime = -1; // seconds left; below 0: no loading
    bool loadingBegins = false, reloadTables = false;
    int loadingFrames = -1; // until its picture goes; -1: it has

    std::string currentMusic;
    unsigned lastSoundEffect = 0;
    int labelsThisFrame = 0;
};
