/*
 * Reads a play script into steps and acts them out as touches, keys and waits on the running
 * client. ReadScript checks verbs and word counts, Play hands each step to Do, and PlayOn resumes
 * that routine once a frame until it ends or fails. Steps find their targets on the screen by
 * name, text or pixel and push input events, which the frame loop handles like a player's. The
 * thumb's position and the last tap are kept between steps, so one step can depend on an earlier
 * one.
 */
#include "tests/driver/script.h"

#include <glm/geometric.hpp>
#include <map>

#include "app/client.h"
#include "app/options.h"
#include "base/clock.h"
#include "base/errors.h"
#include "base/numbers.h"
#include "base/settings.h"
#include "base/text.h"
#include "core/client_instance.h"
#include "core/game_session.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/pointer.h"
#include "engine/draw/drawing.h"
#include "engine/draw/graphics.h"
#include "engine/draw/passes/pipeline.h"
#include "engine/platform/frame_pace.h"
#include "engine/platform/input.h"
#include "engine/scene/frame_loop.h"
#include "engine/scene/world.h"
#include "tests/driver/companion.h"
#include "tests/driver/patience.h"
#include "tests/driver/seen.h"
#include "ui/information/information_box.h"

namespace ZoMobile::Driver {

namespace {

constexpr double LongPress = 0.8;
constexpr int DragFrames = 8;

using Kind = InputEvent::Kind;

constexpr int Finger0 = 0, Thumb = 1;
// Where the thumb was last put, so that a later lift lets go at the same point.
Vec2 thumbAt{0};

void Finger(Kind kind, Vec2 position, int finger = Finger0) {
    Input::Push({.kind = kind, .pointer = finger, .position = position});
}

// Runs when the step is played, so a wrong number is found only then, not while the script is
// read.
double Number(const std::string& word) {
    auto number = ParseNumber(word);
    if (!number) throw DataError(word + " is no number");
    return *number;
}

// Serves both wait and gone: it ends as soon as being seen or not equals what is asked. The
// patience comes from the caller and is already running.
Routine WaitFor(std::string target, Patience patience, bool seen) {
    while ((FindSeen(target) != nullptr) != seen) {
        if (patience.Over())
            throw DataError(target + (seen ? " did not appear" : " did not go") + " in time");
        co_await NextFrame();
    }
}

Routine WaitForNotice(std::string text) {
    for (Patience patience; !patience.Over(); co_await NextFrame()) {
        // Looked up anew in each frame, as the box may not exist yet or may be another by then.
        // Lines that are already in it count too.
        const auto* box = ZoClientInstance<ZoInformationBox>::Current();
        if (box && std::ranges::any_of(box->Lines(InfoChannel::Notice), [&](const auto& line) {
                return line.text.find(text) != std::string::npos;
            }))
            co_return;
    }
    throw DataError("nobody told of " + text);
}

/// The last tap, and who heard it. Where something new has come under the finger since, a player looks at it
/// before the next one.
struct LastTap {
    Vec2 place{0};
    std::string heard;
    float seenAt = 0;

    // True only while three things hold: the look time after the last tap is not over, the next
    // place is less than 60 pixels away, and something else than before would now hear a touch
    // there. With seenAt at 0, before the first tap, it is false.
    bool IsNew(Vec2 next) const {
        constexpr float Near = 60;
        return Clock::Time() < seenAt && glm::distance(place, next) < Near &&
               !CanvasInput::HeardAt(place).ends_with(heard);
    }
} lastTap;

Routine Tap(std::string target, double seconds = 0) {
    constexpr float Look = 0.4f;
    while (lastTap.IsNew(PlaceOf(target))) co_await NextFrame();
    // Asked again after the waiting, since the target may have moved in the meantime.
    const Vec2 place = PlaceOf(target);
    // Noted before the finger comes down, because the tap itself may change what lies there. It
    // also sets seenAt back to 0.
    lastTap = {place, CanvasInput::HeardAt(place)};
    Finger(Kind::PointerDown, place);
    // Down and up are a frame apart, so that the press is seen before it ends.
    co_await NextFrame();
    if (seconds > 0) co_await RealSeconds(seconds);
    Finger(Kind::PointerUp, place);
    co_await NextFrame();
    // Counts from the frame after the release: a tap finished at 10.0 s can hold back the next one
    // until 10.4 s.
    lastTap.seenAt = Clock::Time() + Look;
}

Routine HoldThumb(std::string target, std::string pull) {
    thumbAt = PlaceOf(target);
    Finger(Kind::PointerDown, thumbAt, Thumb);
    co_await NextFrame();
    // The pull is a pair of pixels added to the place. thumbAt moves along, so lift finds the
    // thumb where it was pulled.
    if (!pull.empty()) Finger(Kind::PointerMove, thumbAt += PlaceOf(pull), Thumb);
}

Routine Drag(std::string from, std::string to) {
    Vec2 start = PlaceOf(from), end = PlaceOf(to);
    // A comma marks an offset from the start, otherwise the end is an element's own place. From
    // 100,100 the words 80,0 end at 180,100, which makes eight moves of 10 pixels.
    if (to.find(',') != std::string::npos) end += start;
    Finger(Kind::PointerDown, start);
    for (int i = 1; i <= DragFrames; ++i) {
        co_await NextFrame();
        Finger(Kind::PointerMove, start + (end - start) * (static_cast<float>(i) / DragFrames));
    }
    // Gives the last move a frame of its own, so the target knows of the finger before it is
    // lifted.
    co_await NextFrame();
    Finger(Kind::PointerUp, end);
}

// Takes the names in the table or one capital letter. Letters are counted on from A, so C becomes
// Key::A plus 2; this needs the letters to follow each other in Key.
void PressKey(const std::string& name) {
    static const std::map<std::string, Key> keys = {
        {"Return", Key::Return}, {"Escape", Key::Escape}, {"Backspace", Key::Backspace},
        {"Tab", Key::Tab},       {"Left", Key::Left},     {"Right", Key::Right},
        {"Up", Key::Up},         {"Down", Key::Down},     {"Space", Key::Space},
    };
    Key key = Key::None;
    if (auto found = keys.find(name); found != keys.end())
        key = found->second;
    else if (name.size() == 1 && name[0] >= 'A' && name[0] <= 'Z')
        key = Key(int(Key::A) + name[0] - 'A');
    else
        throw DataError("no key is called " + name);
    Input::Push({.kind = Kind::KeyDown, .key = key});
    Input::Push({.kind = Kind::KeyUp, .key = key});
}

/// What stands in quotes, or the word itself.
std::string Plain(const std::string& word) { return word.substr(word.starts_with('"') ? 1 : 0); }

/// A window that opens is seen once it has its pictures. Before that nobody would tap on it.
Routine UntilWindowsAreSeen() {
    while (FindSeen("Unseen")) co_await NextFrame();
}

// Relies on ReadScript for the number of words and does not check it again. A new verb has to be
// added both here and in the table there, because one that is only in the table passes without
// doing anything. The words are taken by value, as the routine is suspended while it uses them.
Routine Do(std::vector<std::string> words, std::filesystem::path pictures) {
    const std::string& verb = words[0];
    co_await UntilWindowsAreSeen();
    if (verb == "wait" && words.size() == 3)
        co_await WaitFor(words[2], Patience(Number(words[1])), true);
    else if (verb == "wait")
        co_await WaitFor(words[1], Patience(), true);
    else if (verb == "told")
        co_await WaitForNotice(Plain(words[1]));
    else if (verb == "gone")
        co_await WaitFor(words[1], Patience(), false);
    else if (verb == "tap")
        co_await Tap(words[1]);
    else if (verb == "press")
        co_await Tap(words[1], words.size() > 2 ? Number(words[2]) : LongPress);
    else if (verb == "thumb")
        co_await HoldThumb(words[1], words.size() > 2 ? words[2] : std::string());
    else if (verb == "lift")
        Finger(Kind::PointerUp, thumbAt, Thumb);
    else if (verb == "type")
        Input::Push({.kind = Kind::Text, .text = Plain(words[1])});
    else if (verb == "key")
        PressKey(words[1]);
    else if (verb == "drag")
        co_await Drag(words[1], words[2]);
    else if (verb == "pause")
        co_await RealSeconds(Number(words[1]));
    else if (verb == "picture")
        TakePicture(pictures / (words[1] + ".png"));
    else if (verb == "companion")
        co_await Companion::Join(Plain(words[1]), Plain(words[2]));
    else if (verb == "says")
        Companion::Say(RoundToInt(Number(words[1])), Plain(words[2]));
    else if (verb == "whispers")
        co_await Companion::Whisper(Plain(words[1]), Plain(words[2]));
    else if (verb == "strikes")
        Companion::Strike(Plain(words[1]));
    else if (verb == "hears")
        co_await Companion::Hear(Plain(words[1]));
    // Lets the pushed input be handled, so that a window it opens can be waited for before the
    // next step.
    co_await NextFrame();
    co_await UntilWindowsAreSeen();
}

DataError At(int line, const std::exception& error) {
    return DataError("line " + std::to_string(line) + ": " + error.what());
}

// Splits at blanks, except within quotes. From wait 60 "Welcome" come wait, 60 and "Welcome, the
// last with its opening quote, which later tells a text from a name. A text cannot contain a quote
// itself.
std::vector<std::string> Words(std::string_view line) {
    std::vector<std::string> words;
    while (!(line = Trimmed(line)).empty()) {
        bool text = line[0] == '"';
        // Searching from the second character passes over the opening quote; in a plain word the
        // first one is no blank after trimming.
        std::size_t end = line.find_first_of(text ? "\"" : " \t", 1);
        if (text && end == std::string_view::npos) throw DataError("a text without its closing quote");
        words.emplace_back(line.substr(0, end));
        // Drops the word together with the blank or closing quote after it, or the rest of the
        // line if the word was its last.
        line.remove_prefix(end == std::string_view::npos ? line.size() : end + 1);
    }
    return words;
}

}  // namespace

std::vector<Step> ReadScript(std::string_view text) {
    // The least and most words that may follow each verb, not counting the verb.
    static const std::map<std::string, std::pair<std::size_t, std::size_t>> verbs = {
        {"wait", {1, 2}},  {"gone", {1, 1}},      {"tap", {1, 1}},   {"type", {1, 1}},
        {"key", {1, 1}},   {"drag", {2, 2}},      {"pause", {1, 1}}, {"picture", {1, 1}},
        {"end", {0, 0}},   {"companion", {2, 2}}, {"says", {2, 2}},  {"whispers", {2, 2}},
        {"hears", {1, 1}}, {"strikes", {1, 1}},   {"press", {1, 2}}, {"thumb", {1, 2}},
        {"lift", {0, 0}},  {"told", {1, 1}},
    };
    std::vector<Step> steps;
    int line = 0;
    for (std::string_view row : Split(text, '\n')) {
        // Counted before empty lines and comments are skipped, so messages name the line as it
        // stands in the script.
        ++line;
        row = Trimmed(row);
        if (row.empty() || row[0] == '#') continue;
        try {
            auto words = Words(row);
            auto verb = verbs.find(words[0]);
            if (verb == verbs.end()) throw DataError("no step is called " + words[0]);
            auto [least, most] = verb->second;
            if (words.size() - 1 < least || words.size() - 1 > most)
                throw DataError(words[0] + " takes other words");
            // Nothing below is read, so mistakes after end go unnoticed.
            if (words[0] == "end") break;
            steps.push_back({line, std::move(words)});
        } catch (const DataError& error) {
            throw At(line, error);
        }
    }
    return steps;
}

Routine Play(std::vector<Step> steps, std::filesystem::path pictures) {
    for (const Step& step : steps) {
        try {
            co_await Do(step.words, pictures);
        } catch (const std::exception& error) {
            // Whatever standard exception a step throws, it goes on as a DataError with the line
            // in front.
            throw At(step.line, error);
        }
    }
}

// When nothing is being drawn, the worlds and then the canvases are drawn once for this picture.
// While the screen is watched, the frame already has its content. The former setting is put back
// afterwards.
void TakePicture(const std::filesystem::path& file) {
    const bool watched = std::exchange(Graphics::Watched, true);
    if (!watched) {
        Drawing::DrawWorlds();
        DrawCanvases();
    }
    Graphics::SaveScreen(file);
    Graphics::Watched = watched;
}

void PlayOn(Client& client, Routine play, const Options& options) {
    // Drawing without a graphics card takes longer than all else, so only the pictures are drawn.
    Graphics::Watched = !options.offscreen;
    if (options.offscreen) RenderPipeline::MostSamples = 1;  // a play about smooth edges raises it again
    // The reminder of timed items takes all touches; a play that is about it deletes its character's key.
    for (const char* character : {"Selvora", "Marisk", "Tuvarin", "Ildemar", "Yelvara"})
        Settings::SetText(std::string("ZO.TempItems.Skip.") + character, Clock::LocalTime("%Y-%m-%d"));
    // Carries the exception out of the frame loop's hook, so the client can end its loop before it
    // is thrown on.
    std::exception_ptr failure;
    // Last in the frame, when the picture is complete.
    FrameLoop::Hook(FramePhase::Draw, [&] {
        // There may be no world yet, for instance before login, and then the current one stays. It
        // is asked for in each frame because the session in front can change.
        World* world = GameSession::InFront()->InWorld();
        World::Scope scope(world ? *world : World::Current());
        try {
            if (!play.Step()) Client::Quit();
        } catch (...) {
            failure = std::current_exception();
            // Taken before the client quits, while the screen still shows what the step failed on.
            TakePicture(options.pictures / "failed.png");
            Client::Quit();
        }
    });
    while (client.Frame()) {
        // Set in each frame, so that a cap chosen by the client does not slow or hurry an
        // offscreen play. On a visible screen the client's own cap is kept.
        FramePace::SetCap(options.offscreen ? 30 : FramePace::Cap());
        FramePace::Wait();
    }
    if (failure) std::rethrow_exception(failure);
    // Reached without a failure when the client ended by itself, for example because a step made
    // it quit while others were still to come.
    if (!play.Done()) throw DataError("the client ended before the play");
}

}  // namespace ZoMobile::Driver
