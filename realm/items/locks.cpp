/*
 * Runs the dialog for setting or changing a hero's item password, and uses that password to lock
 * and unlock items. The chat word opens the dialog in Begin, Continue takes the texts typed in,
 * and AnswerOffer the reply to the phone offer after a first setting. The steps share one Secret
 * per hero id: Begin resets its tries and proof, and Continue stores a new password only once the
 * proof stands.
 */
#include "realm/items/belongings.h"

namespace ZoMobile::Realm {

namespace {

constexpr u8 Dialog = 0xB6, Answer = 0xD1;  // on the extension channel

/// The password of locked items, and the offer to give a phone number that follows its first setting.
class Locks final : public Feature {
public:
    explicit Locks(GameWorld& world) : Feature(world) {
        On(WizChat, &Locks::Begin);
        On(Varlock, Answer, &Locks::Continue);
        On(Varlock, Dialog, &Locks::AnswerOffer);
        On(WizItemUpgrade, 8, &Locks::Seal);
    }

private:
    // These numbers go to the client, so the gaps matter: an entry put in the middle would shift
    // those after it, up to the next explicit one. SameAsOld is 26, PhoneDeclined 41.
    enum Step : u8 {
        AskOld = 20,
        WrongOld,
        AskNew,
        Changed = 24,
        TooManyTries,
        SameAsOld,
        AskFirst = 30,
        AskAgain,
        Differs,
        Set,
        TooSimple = 35,
        PhoneOffer = 40,
        PhoneDeclined,
        AskPhone,
        BadPhone,
        PhoneSet = 45
    };
    struct Secret {
        std::string password, first;
        u8 tries = 0;
        bool proven = false;
    };

    bool Begin(Hero& hero, ZoByteBuffer& in) {
        in.Skip(1);
        if (in.ReadZoText() != "+seal") return false;
        Secret& secret = secrets_[hero.id];
        // Keeps the password and starts the rest afresh. Without a password there is nothing to
        // prove, so the dialog begins at AskFirst.
        secret = {.password = secret.password, .first = "", .tries = 3, .proven = secret.password.empty()};
        hero.Say(Varlock, Dialog, secret.proven ? AskFirst : AskOld);
        return true;
    }

    bool Continue(Hero& hero, ZoByteBuffer& in) {
        enum : u8 { Old = 7, New, Cancel, First, Again, Phone, PhoneCancel };
        const u8 kind = in.ReadUInt8();
        if (kind < Old || kind > PhoneCancel) return false;
        if (kind == Cancel || kind == PhoneCancel) return true;
        Secret& secret = secrets_[hero.id];
        const std::string text = in.ReadZoText();
        // The comma makes each call yield true, so a reply can be returned as the handler's
        // result.
        auto say = [&](Step step, u8 extra = 0) { return hero.Say(Varlock, Dialog, step, extra), true; };
        if (kind == Phone) return say(text.size() == 10 && text[0] == '5' ? PhoneSet : BadPhone);
        if (kind == Old && secret.tries > 0) {
            secret.proven = text == secret.password;
            if (secret.proven) return say(AskNew);
            // Wrong texts answer with 2 tries left, then 1; the third brings tries to 0 and falls
            // through to TooManyTries, as do later ones until Begin runs again.
            if (--secret.tries > 0) return say(WrongOld, secret.tries);
        }
        if (!secret.proven) return say(TooManyTries);
        if (kind == First) return say((secret.first = text) == "12345678" ? TooSimple : AskAgain);
        if (kind == Again && text != secret.first) return say(Differs);
        if (text == secret.password) return say(SameAsOld);
        secret.password = text;
        return kind == New ? say(Changed) : say(Set) && say(PhoneOffer, 2);
    }

    bool AnswerOffer(Hero& hero, ZoByteBuffer& in) {
        // Bag listens on the same code, so answers that are not about the phone return false.
        const u8 answer = in.ReadUInt8();
        if (answer == PhoneOffer) hero.Say(Varlock, Dialog, AskPhone);
        return answer == PhoneOffer || answer == PhoneDeclined;
    }

    void Seal(Hero& hero, ZoByteBuffer& in) {
        enum : u8 { Lock = 1, Done = 1, Refused, TooPoor, WrongPassword };
        constexpr u32 Fee = 1'000'000;
        const u8 operation = in.ReadUInt8();
        in.Skip(2);
        const u32 id = in.ReadUInt32();
        const u8 position = in.ReadUInt8();
        ZoItemSlot* item = BagPlace(hero, position);
        // The item is judged first, then the password, then the gold. The fee counts for locking
        // alone: 999,999 coins are too few to lock but do not hinder unlocking. Done implies that
        // item is not null.
        const u8 result = !item || item->Id != id || item->Expiration != 0  ? Refused
                          : in.ReadZoString() != secrets_[hero.id].password ? WrongPassword
                          : operation == Lock && hero.gold < Fee            ? TooPoor
                                                                            : Done;
        if (result == Done) item->Flag = operation == Lock ? 4 : 0;
        if (result == Done && operation == Lock) ChangeGold(hero, -i64{Fee});
        hero.Say(WizItemUpgrade, u8(8), operation, result, id, position);
    }

    std::map<u16, Secret> secrets_;
};

}  // namespace

void AddLocks(GameWorld& world) { world.Install<Locks>(); }

}  // namespace ZoMobile::Realm
