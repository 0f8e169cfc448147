/*
 * Writes control changes on the first channel into a MIDI file and reads them back. Write turns
 * the ticks into distances and Read adds them up again, relying on the fixed header that Write
 * makes.
 */
#pragma once

#include <cstdint>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

// One track of control changes at 120 beats a minute, as much of the format as the tests play.
struct MidiFile {
    // The header gives 480 ticks a beat, and 120 beats a minute are two a second.
    static constexpr uint32_t TicksPerSecond = 960;

    struct Event {
        uint32_t tick;
        uint8_t controller;
        uint8_t value;
    };

    static void Write(const std::string& path, const std::vector<Event>& events) {
        std::string track;
        uint32_t tick = 0;
        for (const Event& event : events) {
            // Events must be in order of their ticks, as a negative distance would wrap round.
            track += MakeLength(event.tick - tick);
            track += {'\xB0', static_cast<char>(event.controller), static_cast<char>(event.value)};
            tick = event.tick;
        }
        // The length is given because the bytes contain zeros. This is the end-of-track event.
        track += std::string("\0\xFF\x2F\0", 4);
        const auto size = static_cast<uint32_t>(track.size());
        std::ofstream(path, std::ios::binary)
            << std::string("MThd\0\0\0\6\0\0\0\1\1\xE0MTrk", 18) << static_cast<char>(size >> 24)
            << static_cast<char>(size >> 16) << static_cast<char>(size >> 8) << static_cast<char>(size)
            << track;
    }

    static std::vector<Event> Read(const std::string& path) {
        std::ifstream file(path, std::ios::binary);
        const std::vector<uint8_t> bytes(std::istreambuf_iterator<char>(file), {});
        std::vector<Event> events;
        uint32_t tick = 0;
        // Skips 14 bytes of file header and 8 of track header.
        for (size_t i = 22; i + 3 < bytes.size();) {
            uint32_t delta = bytes[i] & 0x7F;
            while (bytes[i++] & 0x80)
                delta = delta << 7 | (bytes[i] & 0x7F);
            tick += delta;
            // Ends at the end-of-track event, whose first byte is 0xFF.
            if (bytes[i] != 0xB0) break;
            events.push_back({tick, bytes[i + 1], bytes[i + 2]});
            i += 3;
        }
        return events;
    }

private:
    // Seven bits a byte, highest first, with the top bit set on all but the last: 960 becomes 0x87
    // 0x40.
    static std::string MakeLength(uint32_t value) {
        std::string text(1, static_cast<char>(value & 0x7F));
        while (value >>= 7)
            text.insert(text.begin(), static_cast<char>(value | 0x80));
        return text;
    }
};
