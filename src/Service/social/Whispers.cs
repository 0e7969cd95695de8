namespace Orvane.Service;

/// <summary>
/// Private messages between two players. The two share one list of messages, but each has their own conversation, which
/// stores how much of the list they still see. So a player can delete a conversation without taking it from the other.
/// </summary>
internal static class Whispers
{
    [Migration("whisper")]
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

    private const int MaxMessagesPerPair = 200;

    /// <summary>
    /// Sends a private message to another player. The sender's client gets it back too, and then shows it.
    /// </summary>
    [Receives]
    public static void Send(RoomMember sender, CS_WHISPER_REQ request)
    {
        long receiver = request.lTarget;
        string text = KQ_ChatInfo.Clean(request.strText);
        Refusal.ThrowUnless(text != "" && receiver != sender.Account);
        if (!Chat.TryCountLine(sender, whisperReceiver: receiver))
            return;

        // The receiver may have deleted their account while the conversation was open.
        bool receiverExists = Account.FindById(sender.Service.Db, receiver)?.World == sender.Pass.World;
        if (!receiverExists)
        {
            Chat.NotifyLineDropped(sender, "text_key_not_found_friend", whisperReceiver: receiver);
            return;
        }

        long serial = StoreMessage(sender.Service, sender.Account, receiver, text);
        UpdateConversations(sender.Service, sender.Account, receiver, serial);

        var message = new CS_WHISPER_ACK
        {
            lSender = sender.Account,
            strSenderName = sender.Pass.Nickname,
            strText = text,
        };
        sender.Connection.Send(message);
        PersonalNotices.Send(sender.Service, receiver, message);
    }

    /// <summary>Marks a conversation as read, and new messages in it too until the player opens another one.</summary>
    [Receives]
    public static void OpenConversation(RoomMember sender, CS_WHISPERVIEW_REQ request)
    {
        sender.OpenWhisperAccount = request.lTargetID;
        sender.Service.Db.Execute(
            $"UPDATE whisper_room SET unread = 0 WHERE (account, partner) = ({sender.Account}, {request.lTargetID})"
        );
    }

    /// <summary>
    /// Deletes a conversation for this player only. The next message starts a new one, without the earlier messages.
    /// </summary>
    [Receives]
    public static void DeleteConversation(RoomMember sender, CS_WHISPERDEL_REQ request) =>
        sender.Service.Db.Execute(
            $"DELETE FROM whisper_room WHERE (account, partner) = ({sender.Account}, {request.lTarget})"
        );

    [Answers(KQ_API.kq_load_chat_group)]
    public static Reply LoadConversations(WebCall call) =>
        Reply
            .CreateWithoutResult()
            .AddTable(
                call.Db.QueryRows(
                    $"""
                    SELECT text AS Text, at AS Date, side AS Sender, room.rowid AS ChatGroup, partner AS TargetNo, nickname AS Name, unread AS New
                    FROM whisper_room AS room JOIN whisper ON whisper.serial = last JOIN account ON account.serial = partner
                    WHERE room.account = {Account.GetForRead(call).Serial} ORDER BY last DESC
                    """
                )
            );

    /// <summary>
    /// Loads one page of a conversation, newest message first: the messages before "lSerialNo", or the latest ones for
    /// 0.
    /// </summary>
    [Answers(KQ_API.kq_load_chat_message)]
    public static Reply LoadMessages(WebCall call)
    {
        long account = Account.GetForRead(call).Serial;
        long partner = call.Long("iGroupID");
        long oldestKnown = call.Long("lSerialNo");
        long before = oldestKnown > 0 ? oldestKnown : long.MaxValue;

        // Both players share one list of messages, which is found by their accounts, the smaller number first.
        long lower = Math.Min(account, partner);
        long higher = Math.Max(account, partner);

        // "first" is the first message that this player sees. It changes when they delete the conversation.
        var messages = call.Db.QueryRows(
            $"""
            SELECT text AS Text, at AS Date, side AS Sender, serial AS SerialNo FROM whisper
            WHERE lower = {lower} AND higher = {higher} AND serial < {before}
                AND serial >= (SELECT first FROM whisper_room WHERE account = {account} AND partner = {partner})
            ORDER BY serial DESC LIMIT {KQ_WhisperRoom.m_iPAGE_COUNT}
            """
        );
        return Reply.CreateWithoutResult().AddTable(messages);
    }

    /// <summary>
    /// Stores a private message, and returns its serial number. If two players have written each other too many, the
    /// oldest ones are deleted.
    /// </summary>
    private static long StoreMessage(LocalService service, long sender, long receiver, string text)
    {
        // Both players share one list, which is found by their accounts, the smaller number first.
        long lower = Math.Min(sender, receiver);
        long higher = Math.Max(sender, receiver);
        int side = sender == lower ? KQ_Whisper.LowerAccount : KQ_Whisper.HigherAccount;
        long serial = service.Db.Insert(
            $"""
            INSERT INTO whisper (lower, higher, side, text, at)
            VALUES ({lower}, {higher}, {side}, {text}, {service.Now})
            """
        );

        // "LIMIT -1 OFFSET n" selects all rows after the first n, which are the newest.
        service.Db.Execute(
            $"""
            DELETE FROM whisper WHERE serial IN (
                SELECT serial FROM whisper WHERE (lower, higher) = ({lower}, {higher})
                ORDER BY serial DESC LIMIT -1 OFFSET {MaxMessagesPerPair})
            """
        );
        return serial;
    }

    /// <summary>
    /// Makes a message the latest one in both players' conversations. Starts a conversation that does not exist.
    /// </summary>
    private static void UpdateConversations(LocalService service, long sender, long receiver, long serial)
    {
        bool isReadAtOnce = Chat.ChannelSessionOf(service, receiver)?.OpenWhisperAccount == sender;
        service.Db.Execute(
            $"""
            INSERT INTO whisper_room (account, partner, first, last, unread)
            VALUES ({sender}, {receiver}, {serial}, {serial}, 0), ({receiver}, {sender}, {serial}, {serial}, {!isReadAtOnce})
            ON CONFLICT DO UPDATE SET (last, unread) = (excluded.last, excluded.unread)
            """
        );
    }
}
