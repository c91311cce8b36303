// Sheets of pictures, and frames by name. A name belongs to whoever took it first; when a sheet goes, to the next
// sheet that has it.
#pragma once

#include "engine/base/current.h"
#include "engine/files/plist.h"
#include "engine/pictures/frame.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// The frames of a sheet's property list, of any format from 0 to 3; others give a fault line
// and no frames.
std::map<std::string, Frame> readSheet(const Plist& sheet, const Ref<Texture>& texture);

class FrameCache : public Current<FrameCache> {
public:
    // True for a sheet that is loaded already. A missing one is tried again next time. Without a
    // picture the sheet names it, or else it has the sheet's name.
    bool loadSheet(std::string_view plist, std::string_view picture = "");
    bool holdsSheet(std::string_view plist) const;
    void unloadSheet(std::string_view plist); // and the frames that it brought

    bool add(const std::string& name, Frame frame); // false: the name is taken, its frame stays
    std::optional<Frame> find(std::string_view name) const;
    void clear();

private:
    struct Named {
        Frame frame;
        std::string sheet; // "": none
    };
    std::map<std::string, std::vector<Named>, std::less<>> frames;       // of each name the first one counts
    std::map<std::string, std::vector<std::string>, std::less<>> sheets; // the names in each
};

} // namespace engine
