namespace Orvane.Service;

/// <summary>Private lines. A pair shares its messages, and each of the two has a room of his own that says what he still sees.</summary>
internal static class Whispers
{
    [SchemaStep("whisper")]
    internal const string Tables = """
        CREATE TABLE whisper (
            serial INTEGER PRIMARY KEY AUTOINCREMENT,
            lower INTEGER NOT NULL REFERENCES account,
            higher INTEGER NOT NULL REFERENCES account,
            side INTEGER NOT NULL,
            text TEXT NOT NULL,
            at TEXT NOT NULL);
        CREATE INDEX whisper_of_pair ON whisper (lower, higher);
        CREATE TABLE whisper_room (
            account INTEGER NOT NULL REFERENCES account,
            partner INTEGER NOT NULL REFERENCES account,
            first INTEGER NOT NULL,
            last INTEGER NOT NULL,
            unread INTEGER NOT NULL,
            PRIMARY KEY (account, partner))
        """;

    private const int MostKept = 200;

    [Receives]
    public static void Whisper(Member sender, CS_WHISPER_REQ request)
    {
        var (service, db, from, to) = (sender.Service, sender.Service.Db, sender.Account, request.lTarget);
        string text = KQ_ChatInfo.Clean(request.strText);
        Refusal.Unless(text != "" && to != from);
        if (!Chat.MaySpeak(sender, to))
            return;

        // He may have given up his account since the room was opened.
        if (Account.Any(db, to)?.World != sender.Pass.World)
        {
            Chat.HoldBack(sender, "text_key_not_found_friend", to);
            return;
        }

        var (lower, higher) = (Math.Min(from, to), Math.Max(from, to));
        long serial = db.Insert($"""
            INSERT INTO whisper (lower, higher, side, text, at)
            VALUES ({lower}, {higher}, {(from == lower ? 1 : 2)}, {text}, {service.Now})
            """);
        db.Execute($"""
            DELETE FROM whisper WHERE serial IN (
                SELECT serial FROM whisper WHERE (lower, higher) = ({lower}, {higher}) ORDER BY serial DESC LIMIT -1 OFFSET {MostKept})
            """);

        db.Execute($"""
            INSERT INTO whisper_room (account, partner, first, last, unread)
            VALUES ({from}, {to}, {serial}, {serial}, 0), ({to}, {from}, {serial}, {serial}, {Chat.LineTo(service, to)?.Reading != from})
            ON CONFLICT DO UPDATE SET (last, unread) = (excluded.last, excluded.unread)
            """);
        var line = new CS_WHISPER_ACK { lSender = from, strSenderName = sender.Pass.Nickname, strText = text };
        sender.Connection.Send(line);
        PersonalNotices.Send(service, to, line);
    }

    [Receives]
    public static void View(Member sender, CS_WHISPERVIEW_REQ request)
    {
        sender.Reading = request.lTargetID;
        sender.Service.Db.Execute($"UPDATE whisper_room SET unread = 0 WHERE (account, partner) = ({sender.Account}, {request.lTargetID})");
    }

    /// <summary>The next whisper makes a new room, which begins with it.</summary>
    [Receives]
    public static void Delete(Member sender, CS_WHISPERDEL_REQ request) =>
        sender.Service.Db.Execute($"DELETE FROM whisper_room WHERE (account, partner) = ({sender.Account}, {request.lTarget})");

    [Answers(KQ_API.kq_load_chat_group)]
    public static Reply LoadRooms(WebCall call) => Reply.Bare().Table(call.Db.Rows($"""
        SELECT text AS Text, at AS Date, side AS Sender, room.rowid AS ChatGroup, partner AS TargetNo, nickname AS Name, unread AS New
        FROM whisper_room AS room JOIN whisper ON whisper.serial = last JOIN account ON account.serial = partner
        WHERE room.account = {Account.Of(call).Serial} ORDER BY last DESC
        """));

    [Answers(KQ_API.kq_load_chat_message)]
    public static Reply LoadPage(WebCall call)
    {
        long below = call.Long("lSerialNo") is > 0 and var serial ? serial : long.MaxValue;
        return Reply.Bare().Table(call.Db.Rows($"""
            SELECT text AS Text, at AS Date, side AS Sender, serial AS SerialNo
            FROM whisper_room JOIN whisper ON lower = min(account, partner) AND higher = max(account, partner)
            WHERE (account, partner) = ({Account.Of(call).Serial}, {call.Long("iGroupID")})
                AND serial >= first AND serial < {below}
            ORDER BY serial DESC LIMIT {KQ_WhisperRoom.m_iPAGE_COUNT}
            """));
    }
}
