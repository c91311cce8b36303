// One scene with every kind of node, each in a cell of its own, and what must be seen there.
#include "engine/scratch.h"

#include "engine/actions/actions.h"
#include "engine/files/files.h"
#include "engine/gpu/canvas.h"
#include "engine/pictures/draw_node.h"
#include "engine/pictures/frame_cache.h"
#include "engine/pictures/layer.h"
#include "engine/pictures/particle_system.h"
#include "engine/pictures/progress_timer.h"
#include "engine/scene/stage.h"
#include "engine/testing/driver.h"
#include "engine/text/label.h"

#include <glm/ext/matrix_transform.hpp>
#include <gtest/gtest.h>

using namespace engine;

namespace {

// A Color without values is opaque white, and three values leave it opaque.
constexpr Color red{255, 0, 0}, green{0, 255, 0}, blue{0, 0, 255}, white{}, ground{40, 40, 60};
constexpr int cell = 120; // pixels; the middle of a cell is where its node stands

// Copies four bytes beginning at r, so it relies on r, g, b and a lying side by side in this
// order. Rows count from the top.
void paint(Image& image, int x, int y, Color c) {
    std::copy_n(&c.r, 4, &image.rgba[std::size_t(4) * (y * image.width + x)]);
}

// Zeros throughout, which is transparent black.
Image blank(int width, int height) {
    return {width, height, std::vector<std::uint8_t>(std::size_t(4) * width * height)};
}

// Red and green above blue and white.
Color quarter(int x, int y, int width, int height) {
    return y < height / 2 ? (x < width / 2 ? red : green) : (x < width / 2 ? blue : white);
}

// The same picture of 40 x 20 twice: upright at (0, 0), and a quarter turn clockwise at (50, 0).
Image sheetPicture() {
    Image sheet = blank(80, 50);
    for (int y = 0; y < 20; ++y)
        for (int x = 0; x < 40; ++x) {
            paint(sheet, x, y, quarter(x, y, 40, 20));
            // The upright pixel (x, y) goes to column 69 - y and row x. The red corner (0, 0)
            // lands at (69, 0), the top right of a block 20 wide and 40 high.
            paint(sheet, 50 + 20 - 1 - y, x, quarter(x, y, 40, 20));
        }
    return sheet;
}

// The two frames differ only in their place and in being rotated, so they must look alike when
// drawn. The turned one also gives its upright size, 40 x 20.
constexpr const char* sheetList = R"(<plist version="1.0"><dict>
    <key>frames</key><dict>
        <key>upright</key><dict>
            <key>frame</key><string>{{0,0},{40,20}}</string> <key>rotated</key><false/>
            <key>offset</key><string>{5,0}</string> <key>sourceSize</key><string>{60,30}</string>
        </dict>
        <key>turned</key><dict>
            <key>frame</key><string>{{50,0},{40,20}}</string> <key>rotated</key><true/>
            <key>offset</key><string>{5,0}</string> <key>sourceSize</key><string>{60,30}</string>
        </dict>
    </dict>
    <key>metadata</key><dict> <key>format</key><integer>2</integer> </dict>
</dict></plist>)";

// At 200 a second the 40 particles are there after 0.2 s, and a life of 100 s keeps them. Both
// colours are the same, so there is just one orange to look for.
constexpr const char* dustList = R"(<plist version="1.0"><dict>
    <key>texture</key><string>dot.pn_</string> <key>total</key><integer>40</integer>
    <key>rate</key><real>200</real> <key>life</key><real>100</real>
    <key>area</key><string>{30,30}</string>
    <key>startSize</key><real>16</real> <key>endSize</key><real>-1</real>
    <key>startColor</key><array><real>1</real><real>0.5</real><real>0</real><real>1</real></array>
    <key>endColor</key><array><real>1</real><real>0.5</real><real>0</real><real>1</real></array>
</dict></plist>)";

struct Clipped : Node { // its children show within two clips
    void renderContent(Canvas& canvas) override {
        const Vec2 corner = toWorld({0, 0});
        // Seen from the node, the first clip spans -30 to 9 and the second -10 to 29 on both axes.
        // Only the 20 x 20 pixels from -10 to 9 lie in both, so an inner clip that replaced the
        // outer one would show too much. Both last until the children are drawn.
        const Clip outer(canvas, {corner - Vec2(30), Vec2(40)}), inner(canvas, {corner - Vec2(10), Vec2(40)});
        Node::renderContent(canvas);
    }
};

struct Masked : Node { // its children show where the mask is opaque
    explicit Masked(Ref<Node> mask) : mask(std::move(mask)) {}
    void renderContent(Canvas& canvas) override {
        // What is drawn up to use() forms the mask, and what follows shows only where the mask let
        // it through. An alpha of 99 is 0.39 and falls below the 0.5.
        Stencil stencil(canvas, false, 0.5f);
        mask->render(canvas);
        stencil.use();
        Node::renderContent(canvas);
    }
    // Held here and not added as a child, or it would be drawn once more among the content.
    Ref<Node> mask;
};

class SceneOfEverything : public testing::Test {
protected:
    // The files have to be written and the search path set before the sheet is loaded by its bare
    // name.
    SceneOfEverything() {
        sheetPicture().savePng(files.path + "sheet.pn_");
        Image dot = blank(8, 8);
        // Opaque white, so that particles show their own colour unchanged.
        dot.rgba.assign(dot.rgba.size(), 255);
        dot.savePng(files.path + "dot.pn_");
        files.write("sheet.plist", sheetList);
        files.write("dust.plist", dustList);
        Files::get().setSearchPaths({files.path});
        EXPECT_TRUE(FrameCache::get().loadSheet("sheet.plist"));

        // Added first and as large as the window, so it lies below what the tests put in.
        all->add(make<ColorLayer>(ground, Vec2(960, 640)));
        Stage::get().scene()->add(all);
    }

    Ref<Sprite> sprite(const char* frame = "upright") {
        auto made = make<Sprite>();
        EXPECT_TRUE(made->setFrame(frame));
        // Cuts away the empty margin: the sprite is 40 x 20 instead of 60 x 30 and covers -20 to
        // 19 and -10 to 9 around the middle of its cell.
        made->setPart({{0, 0}, {40, 20}});
        return made;
    }
    // Cell (1, 0) has its middle at (180, 60). The node is handed back so that a change can follow
    // directly.
    template<class T> Ref<T> put(int column, int row, Ref<T> node) {
        node->setPosition(Vec2(column, row) * float(cell) + cell / 2.0f);
        all->add(node);
        return node;
    }
    // y counts upwards from the middle, and negative places lie left of it or below.
    Color at(int column, int row, int x, int y) { // from the middle of the cell
        return driver.pixel(column * cell + cell / 2 + x, row * cell + cell / 2 + y);
    }
    void expect(int column, int row, std::initializer_list<std::pair<std::pair<int, int>, Color>> pixels) {
        for (const auto& [place, color] : pixels) {
            const Color seen = at(column, row, place.first, place.second);
            EXPECT_TRUE(seen == color) << "cell " << column << ' ' << row << " at " << place.first << ' '
                                       << place.second << ": " << int(seen.r) << ' ' << int(seen.g) << ' '
                                       << int(seen.b);
        }
    }

    // Does nothing when the variable isn't set.
    void keep(const std::string& name) { // for your eyes: PICTURES names a folder
        if (const char* folder = std::getenv("PICTURES"))
            driver.picture().savePng(std::string(folder) + "/" + name + ".png");
    }

    Scratch files;
    Driver driver;
    Ref<Node> all = make<Node>();
};

} // namespace

TEST_F(SceneOfEverything, looksRight) {
    // Row 0: where a node is drawn.
    put(0, 0, sprite());
    put(1, 0, sprite())->setAnchor({0, 1});
    put(2, 0, sprite())->setRotation(90);
    put(3, 0, sprite())->setSkew({45, 0});
    // Seen from the front, a turn by 60 degrees about the upright axis halves the width, as its
    // cosine is 0.5.
    put(4, 0, sprite())->setTilt(glm::rotate(glm::mat4(1), glm::radians(60.0f), glm::vec3(0, 1, 0)));
    // A half turn and double size take the child from (10, 10) to (-20, -20). It then covers -60
    // to 19 and -40 to -1, with red at the lower right.
    const auto parent = put(5, 0, make<Node>());
    parent->setRotation(180);
    parent->setScale(Vec2(2));
    const auto child = sprite();
    child->setPosition({10, 10});
    parent->add(child);
    put(6, 0, sprite())->setScale({2, 0.5f});

    // Row 1: how it is coloured.
    const auto half = put(0, 1, sprite());
    half->setOpacity(128);
    half->setColor({255, 128, 255});
    put(1, 1, sprite())->blend = {Factor::one, Factor::one};
    const auto grey = put(2, 1, sprite());
    // The list names the uniforms, and uniforms[0] belongs to the first name. A share of 0.2 is 51
    // of 255.
    grey->program = make<Program>("uniform float u_share;"
                                  "void main() { gl_FragColor = vec4(vec3(u_share), 1.0) * v_color.a; }",
                                  std::vector<std::string>{"u_share"});
    grey->uniforms[0].x = 0.2f;
    const auto flipped = put(3, 1, sprite());
    flipped->flipX = true;
    put(4, 1, make<ColorLayer>(white, Vec2(20, 20))); // above and right of the middle
    // Put into the same cell after the white layer, so it is drawn over it: a quarter of the glass
    // lies on white and the rest on the ground.
    const auto glass = put(4, 1, make<Sprite>());
    const auto pale = [] { return Image{1, 1, {128, 0, 0, 128}}; };
    // Its red is multiplied by its alpha already. The function makes the same image again, for the
    // time when the context is lost.
    glass->setTexture(make<Texture>(pale(), pale));
    glass->setScale(Vec2(40));

    // Row 2: pictures of a sheet, text, shapes.
    put(0, 2, make<Sprite>())->setFrame("upright");
    put(1, 2, make<Sprite>())->setFrame("turned");
    const auto turnedPart = put(2, 2, make<Sprite>());
    turnedPart->setFrame("turned");
    // The part is given in the upright picture, also for a turned frame: its upper right quarter,
    // which is green throughout.
    turnedPart->setPart({{20, 0}, {20, 10}});
    const auto label = put(3, 2, make<Label>("Ägypten\n42", TextStyle{.size = 24}));
    label->setColor({255, 255, 0});
    const auto shapes = put(4, 2, make<DrawNode>());
    const Vec2 triangle[] = {{-40, -40}, {40, -40}, {0, 0}};
    shapes->polygon(triangle, green, 4, white);
    shapes->dot({0, 30}, 10, red);
    shapes->segment({-40, 10}, {40, 10}, 6, blue);
    put(5, 2, make<ProgressTimer>(sprite()))->percentage = 25;
    const auto bar = put(6, 2, make<ProgressTimer>(sprite()));
    bar->type = ProgressTimer::Type::bar;
    // The bar grows from the left edge and along x only. 75 of 100 are 30 of the 40 pixels, from
    // -20 to 9.
    bar->midpoint = {0, 0.5f};
    bar->barChangeRate = {1, 0};
    bar->percentage = 75;

    // Row 3: what is cut out, and particles.
    const auto sheetCell = [](Color color) {
        // Placed by its corner, so moving it by -50 puts the 100 x 100 pixels around the middle,
        // well past the clips and the mask.
        auto layer = make<ColorLayer>(color, Vec2(100, 100));
        layer->setPosition({-50, -50});
        return layer;
    };
    put(0, 3, make<Clipped>())->add(sheetCell(green));
    Image ring = blank(40, 40); // opaque, with a faint middle
    // Columns and rows 11 to 29 are faint. On the screen that is x from -9 to 9 and, as rows count
    // downwards, y from 8 to -10.
    for (int i = 0; i < 40 * 40; ++i)
        paint(ring, i % 40, i / 40,
              std::abs(i % 40 - 20) < 10 && std::abs(i / 40 - 20) < 10 ? Color{99, 99, 99, 99} : white);
    const auto mask = make<Sprite>();
    mask->setTexture(make<Texture>(ring, [ring] { return ring; }));
    const auto masked = put(1, 3, make<Masked>(mask));
    masked->add(sheetCell(red));
    // A clip inside a mask: blue may show only where both let it through, over the red drawn
    // before.
    const auto clippedInMask = make<Clipped>();
    clippedInMask->add(sheetCell(blue));
    masked->add(clippedInMask);
    const auto dust = put(2, 3, make<ParticleSystem>(ParticleEffect::load("dust.plist").value()));

    // Half a second, more than the dust needs to reach its full number.
    driver.step(0.1f, 5);
    EXPECT_EQ(dust->alive(), 40);
    keep("everything");

    // Pairs of pixels on both sides of an edge, such as -20 and -21, catch a shift by a single
    // pixel.
    expect(0, 0,
           {{{-20, 9}, red},
            {{19, 9}, green},
            {{-20, -10}, blue},
            {{19, -10}, white},
            {{-21, 0}, ground},
            {{20, 0}, ground},
            {{0, 10}, ground},
            {{0, -11}, ground}});
    expect(1, 0, {{{0, -1}, red}, {{39, -1}, green}, {{0, -20}, blue}, {{-1, -1}, ground}, {{0, 0}, ground}});
    // Turned clockwise, the red corner goes from the top left to the top right, and the sprite is
    // 20 wide and 40 high.
    expect(2, 0, {{{9, 19}, red}, {{9, -20}, green}, {{-10, 19}, blue}, {{-10, -20}, white}, {{12, 0}, ground}});
    // The row at 8 moves right by about 8, so its left edge lies near -12 and -16 is bare, which
    // the upright sprite would cover.
    expect(3, 0, {{{-8, 8}, red}, {{25, 8}, green}, {{-25, -8}, blue}, {{-16, 8}, ground}, {{16, -8}, ground}});
    // Its left edge is nearer to the eye, which looks at the middle of the window.
    expect(
        4, 0,
        {{{-6, 0}, red}, {{-6, -10}, blue}, {{5, 10}, green}, {{5, 0}, white}, {{-11, 0}, ground}, {{10, 0}, ground}});
    expect(5, 0, {{{15, -36}, red}, {{-55, -36}, green}, {{15, -4}, blue}, {{-55, -4}, white}, {{21, -20}, ground}});
    expect(6, 0, {{{-36, 3}, red}, {{36, -4}, white}, {{0, 5}, ground}, {{41, 0}, ground}});

    // 128 of 255 is about a half. Red gives 128 + 40 / 2 = 148. Green is tinted to 128 first, so
    // it gives 64 + 20 = 84.
    expect(0, 1, {{{-10, 5}, {148, 20, 30}}, {{10, 5}, {20, 84, 30}}});
    // Source and ground are added: 255 + 40 stays at 255, and the 40 and 60 of the ground remain.
    expect(1, 1, {{{-10, 5}, {255, 40, 60}}, {{10, -5}, white}});
    expect(2, 1, {{{-10, 5}, {51, 51, 51}}});
    expect(3, 1, {{{-10, 5}, green}, {{10, -5}, blue}});
    // Over white, 128 red and half of 255 make 255, 127, 127. Multiplying by alpha a second time
    // would bring only about 64 of the red.
    expect(4, 1, {{{5, 5}, {255, 127, 127}}, {{-5, -5}, {148, 20, 30}}});

    // The 40 pixels are centred in the 60 and moved 5 to the right, so they reach from -15 to 24.
    expect(0, 2, {{{-15, 9}, red}, {{24, -10}, white}, {{-16, 0}, ground}, {{25, 0}, ground}});
    for (int y = -60; y < 60; ++y)
        for (int x = -60; x < 60; ++x)
            ASSERT_EQ(at(0, 2, x, y), at(1, 2, x, y))
                << "a turned picture looks like the upright one " << x << ' ' << y;
    expect(2, 2, {{{-10, 4}, green}, {{9, -5}, green}, {{-11, 0}, ground}, {{0, 5}, ground}});
    // Glyph shapes aren't compared. It is enough that the text stays within the label's size, give
    // or take a pixel, and that a fair number of pixels is written.
    int written = 0;
    for (int y = -60; y < 60; ++y)
        for (int x = -60; x < 60; ++x)
            if (at(3, 2, x, y) != ground) {
                ++written;
                // The half makes it the middle of the pixel, so that both sides are measured
                // alike.
                EXPECT_LE(std::abs(x + 0.5f), label->size().x / 2 + 1);
                EXPECT_LE(std::abs(y + 0.5f), label->size().y / 2 + 1);
            }
    EXPECT_GT(written, 400);
    // The triangle's base runs along -40 and its border reaches beyond, to -41. The segment
    // likewise goes on past its end at -40.
    expect(
        4, 2,
        {{{0, -20}, green}, {{0, -41}, white}, {{0, 30}, red}, {{-42, 10}, blue}, {{0, 10}, blue}, {{20, 30}, ground}});
    // A quarter is filled clockwise from the top, so only the upper right shows.
    expect(5, 2, {{{1, 9}, green}, {{19, 0}, green}, {{-1, 9}, ground}, {{1, -1}, ground}});
    expect(6, 2, {{{-20, 9}, red}, {{9, 9}, green}, {{10, 9}, ground}});

    expect(0, 3, {{{-10, -10}, green}, {{9, 9}, green}, {{-11, 0}, ground}, {{10, 0}, ground}, {{0, 10}, ground}});
    // The faint middle of the mask hides both colours up to (-9, 8). One pixel outside it blue
    // shows, and red takes over at -11, where the clips end.
    expect(1, 3,
           {{{-19, 0}, red},
            {{0, 19}, red},
            {{21, 0}, ground},
            {{0, 0}, ground},
            {{-9, 8}, ground},
            {{-9, 9}, blue},
            {{-10, -10}, blue},
            {{-11, -10}, red}});
    // Half of 255 is 127.5, which may be rounded either way.
    int dusty = 0;
    for (int y = -60; y < 60; ++y)
        for (int x = -60; x < 60; ++x)
            dusty += at(2, 3, x, y) == Color{255, 127, 0} || at(2, 3, x, y) == Color{255, 128, 0};
    EXPECT_GT(dusty, 1000);
    EXPECT_LE(Canvas::get().drawCalls(), 30);

    // A lost context brings everything back.
    const Image before = driver.picture();
    driver.loseContext();
    // Draws again without letting time pass, so the whole picture can be compared byte for byte.
    driver.step(0);
    EXPECT_TRUE(driver.picture().rgba == before.rgba);

    // A shaken scene looks different, and afterwards it doesn't.
    all->run(shake(1, 12, 8, 6));
    // The first frame begins the action and the second takes it halfway. Two more bring it past
    // its end, where it has to leave the node exactly where it was.
    driver.step(0.5f, 2);
    EXPECT_FALSE(driver.picture().rgba == before.rgba);
    keep("shaken");
    driver.step(0.5f, 2);
    EXPECT_TRUE(driver.picture().rgba == before.rgba);
}
