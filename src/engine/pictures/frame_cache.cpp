/*
 * Loads sheets and finds their frames by name. loadSheet() parses the property list, finds and
 * loads the picture, and files each frame under its name behind those that already have it. The
 * two maps mirror each other: one lists the frames for a name, the other the names for a sheet,
 * which is how unloadSheet() knows what to take out.
 */
#include "engine/pictures/frame_cache.h"

#include "engine/base/screen.h"
#include "engine/files/files.h"
#include "engine/gpu/texture_cache.h"

namespace engine {

// Gives lengths as the sheet has them and leaves the texture out; readSheet() scales the one and
// adds the other. Format 0 has no turned parts, and 1 shares its keys with 2 but is read as
// unturned.
static Frame readFrame(const std::string& name, const Plist& frame, int format) {
    const auto pair = [&frame](const char* x, const char* y) { return Vec2(frame[x].number(), frame[y].number()); };
    switch (format) {
    case 0: {
        const Vec2 untrimmed = glm::abs(pair("originalWidth", "originalHeight"));
        if (untrimmed.x == 0 || untrimmed.y == 0)
            logLine("%s: its sheet gives no originalWidth or originalHeight", name.c_str());
        return {.rect = {pair("x", "y"), pair("width", "height")},
                .offset = pair("offsetX", "offsetY"),
                .untrimmed = untrimmed};
    }
    case 3:
        return {.rect = {frame["textureRect"].rect().origin, frame["spriteSize"].point()},
                .turned = frame["textureRotated"].flag(),
                .offset = frame["spriteOffset"].point(),
                .untrimmed = frame["spriteSourceSize"].point()};
    default:
        return {.rect = frame["frame"].rect(),
                .turned = format == 2 && frame["rotated"].flag(),
                .offset = frame["offset"].point(),
                .untrimmed = frame["sourceSize"].point()};
    }
}

std::map<std::string, Frame> readSheet(const Plist& sheet, const Ref<Texture>& texture) {
    const float format = sheet["metadata"]["format"].number();
    // Written as a negation so that a NaN is refused too.
    if (!(format >= 0 && format <= 3)) {
        logFault("sheets of format %g are unknown", format);
        return {};
    }
    // At a contentScale of 2, a part 100 pixels wide becomes 50 points wide. Without a screen the
    // numbers stay as they are.
    const float scale = Screen::find() ? Screen::get().contentScale : 1; // sheets count in pixels
    std::map<std::string, Frame> frames;
    for (const auto& [name, values] : sheet["frames"].entries) {
        Frame frame = readFrame(name, values, int(format));
        frame.texture = texture;
        for (Vec2* length : {&frame.rect.origin, &frame.rect.size, &frame.offset, &frame.untrimmed})
            *length /= scale;
        frames.emplace(name, std::move(frame));
    }
    return frames;
}

static std::string pictureOf(std::string_view plist, const Plist& sheet) {
    // For "ui/menu.plist" this is 3, which makes the folder "ui/" and the file "menu.plist".
    const std::size_t file = plist.rfind('/') + 1; // 0 without a folder
    const std::string folder(plist.substr(0, file));
    // Takes a metadata text, under whatever key, that names an existing file beside the sheet. The
    // sheet's own name is passed over, since that file exists as well.
    for (const auto& [key, value] : sheet["metadata"].entries)
        if (!value.text.empty() && value.text != plist.substr(file) && Files::get().exists(folder + value.text))
            return folder + value.text;

    const std::size_t dot = plist.rfind('.');
    // A dot before the file's name belongs to a folder: "a.b/menu" keeps its whole name as the
    // base.
    const std::string base(dot < file ? plist : plist.substr(0, dot));
    const std::string usual = base + pictureExtension;
    return Files::get().exists(usual) ? usual : base + ".png";
}

bool FrameCache::loadSheet(std::string_view plist, std::string_view picture) {
    if (holdsSheet(plist))
        return true;
    const Plist sheet = Plist::parse(Files::get().read(plist));
    if (sheet["frames"].entries.empty()) {
        Files::get().report(plist, "no sheet of pictures");
        return false;
    }
    const Ref<Texture> texture =
        TextureCache::get().load(picture.empty() ? pictureOf(plist, sheet) : picture, Decoding::atOnce);
    if (!texture)
        return false;

    // Entered only once the texture is there, so a failed load leaves holdsSheet() false.
    std::vector<std::string>& names = sheets[std::string(plist)];
    for (auto& [name, frame] : readSheet(sheet, texture)) {
        frames[name].push_back({std::move(frame), std::string(plist)});
        names.push_back(name);
    }
    return true;
}

bool FrameCache::holdsSheet(std::string_view plist) const { return sheets.contains(plist); }

void FrameCache::unloadSheet(std::string_view plist) {
    const auto sheet = sheets.find(plist);
    if (sheet == sheets.end())
        return;
    for (const std::string& name : sheet->second) {
        const auto named = frames.find(name);
        // If two sheets have "star", unloading the first brings the second one's frame to the
        // front. Lists that become empty are erased, because find() takes the front without
        // asking.
        std::erase_if(named->second, [&](const Named& each) { return each.sheet == plist; });
        if (named->second.empty())
            frames.erase(named);
    }
    sheets.erase(sheet);
}

bool FrameCache::add(const std::string& name, Frame frame) {
    // This may create an empty list, but then it is filled below before anyone can look it up.
    std::vector<Named>& named = frames[name];
    if (!named.empty())
        return false;
    named.push_back({std::move(frame), ""});
    return true;
}

std::optional<Frame> FrameCache::find(std::string_view name) const {
    const auto named = frames.find(name);
    // Returns a copy, which holds its texture even after the sheet is unloaded.
    return named == frames.end() ? std::nullopt : std::optional(named->second.front().frame);
}

void FrameCache::clear() {
    frames.clear();
    sheets.clear();
}

} // namespace engine
