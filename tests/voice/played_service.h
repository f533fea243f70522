/*
 * Plays the voice service for tests of the manager: login, logout, join and leave are noted in
 * calls and change the fields without waiting. The manager's side learns of this through
 * IsLoggedIn and the events; a test reads the fields, sets failure or confirmsJoins to make things
 * go wrong, and empties the notes with TakeCalls.
 */
#pragma once

#include <map>
#include <vector>

#include "voice/voice_service.h"

namespace ZoMobile {

/// A voice service that does at once what it is asked, and notes it.
struct PlayedService final : VoiceService {
    Routine Initialize(std::string, std::string, std::string, VoiceTokenSource) override { co_return; }
    void Tick() override {}
    bool IsLoggedIn() const override { return loggedIn; }
    Routine Login(std::string id, std::string name) override {
        calls.push_back("login " + id + " " + name);
        // Noted before it throws, so failed logins can be counted; loggedIn stays as it was.
        if (!failure.empty()) throw VoiceError(failure);
        loggedIn = true;
        co_return;
    }
    Routine Logout() override {
        calls.push_back("logout");
        loggedIn = false;
        OnLoggedOut();
        co_return;
    }
    Routine JoinChannel(std::string name) override {
        calls.push_back("join " + name);
        channel = name;
        // Without the event the channel is set but unconfirmed, which a waiting manager has to
        // time out.
        if (confirmsJoins) OnChannelJoined(name);
        co_return;
    }
    Routine LeaveAllChannels() override {
        // Leaving without a channel is not noted, so the calls show real departures only.
        if (!std::exchange(channel, "").empty()) calls.push_back("leave");
        co_return;
    }
    void MuteInput(bool muted) override { inputMuted = muted; }
    void MuteOutput(bool muted) override { outputMuted = muted; }
    void SetVolumes(int output, int input) override { volumes = {output, input}; }
    void SetProcessing(bool noise, bool echo, bool gain) override { processing = {noise, echo, gain}; }
    void SetLocally(const Participant& participant, bool muted, int volume) override {
        local[participant.DisplayName] = {muted, volume};
    }

    // The returned member lets a test remove this very one later, also when two share a name.
    Member Comes(std::string name, bool self = false) {
        const auto member = std::make_shared<Participant>();
        member->DisplayName = std::move(name);
        member->IsSelf = self;
        OnParticipantAdded(member);
        return member;
    }
    std::vector<std::string> TakeCalls() { return std::exchange(calls, {}); }

    std::vector<std::string> calls;
    std::string channel, failure;
    bool loggedIn = false, confirmsJoins = true, inputMuted = true, outputMuted = false;
    std::pair<int, int> volumes;
    std::vector<bool> processing;
    std::map<std::string, std::pair<bool, int>> local;
};

}  // namespace ZoMobile
