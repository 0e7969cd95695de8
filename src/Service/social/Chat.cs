using System.Text.RegularExpressions;
using static P6NetCommon.GROUP_TYPE;

namespace Orvane.Service;

/// <summary>Delivers chat messages, achievements and announcements, and limits how fast a player can write.</summary>
internal static partial class Chat
{
    public const int HighestChannel = 999;

    [Migration("chat")]
    internal const string Tables =
        "CREATE TABLE world_message (account INTEGER PRIMARY KEY REFERENCES account, credits INTEGER NOT NULL)";

    private const int MaxAnnouncementLength = 200;
    private const int MaxSideNameLength = 16;
    private const int NotEnoughOdin = -18;

    // A player can send this many lines within the flood window. All further ones are dropped.
    private const int MaxLinesPerBurst = 5;

    private static readonly TimeSpan FloodWindow = TimeSpan.FromSeconds(5);

    /// <summary>
    /// Returns the player's session in a chat channel, which receives all personal messages. Null while the player is
    /// offline.
    /// </summary>
    public static RoomMember? ChannelSessionOf(LocalService service, long account) =>
        SessionOf(service, account, CHAT_CHANNEL);

    /// <summary>
    /// Prepares a player's chat line for the other clients: removes control characters, and resets the group and the
    /// display style, which a client could forge. Returns false if the line must be dropped because the player writes
    /// too fast.
    /// </summary>
    public static bool TryPrepareLine(RoomMember sender, CC_CHAT line)
    {
        line.m_eTYPE = sender.Room.Key.Type;
        line.m_eShowType = SHOW_TYPE.None;
        line.m_eShowKind = SHOW_KIND.Count;
        line.m_strMSG = KQ_ChatInfo.Clean(line.m_strMSG);
        return TryCountLine(sender);
    }

    /// <summary>
    /// Counts a chat line towards the flood limit, which all sessions of a player share. If the limit is reached,
    /// notifies the player and returns false.
    /// </summary>
    /// <param name="whisperReceiver">The receiver's account if the line is a whisper, otherwise 0.</param>
    public static bool TryCountLine(RoomMember sender, long whisperReceiver = 0)
    {
        var now = sender.Service.Clock.Elapsed;
        sender.ChatTimes.RemoveAll(time => now - time >= FloodWindow);

        var sessions = sender.Server.Members.Where(member => member.Account == sender.Account);
        int recentLines = sessions.Sum(session => session.ChatTimes.Count(time => now - time < FloodWindow));
        if (recentLines >= MaxLinesPerBurst)
        {
            NotifyLineDropped(sender, "text_key_chat_too_fast", whisperReceiver);
            return false;
        }

        sender.ChatTimes.Add(now);
        return true;
    }

    /// <summary>Tells a player why their line was not delivered.</summary>
    /// <param name="whisperReceiver">
    /// The receiver's account if the line was a whisper, otherwise 0. The client shows the notice in the chat with that
    /// player.
    /// </param>
    public static void NotifyLineDropped(RoomMember sender, string reasonKey, long whisperReceiver) =>
        sender.Connection.Send(
            new CS_CHAT_ACK
            {
                eType = KQ_ChatInfo.World,
                eShowType = SHOW_TYPE.ChatBan,
                strChat = reasonKey,
                lUnitID = whisperReceiver,
            }
        );

    /// <summary>
    /// Sells the right to send one message to the whole world, for odin (the paid currency). The client names the price
    /// that it has shown.
    /// </summary>
    [Answers(KQ_API.kq_use_odin)]
    public static Reply BuyWorldMessage(WebCall call)
    {
        var ledger = call.LedgerOf(Account.GetForUpdate(call).Serial);
        long price = call.Long("lOdin");
        Refusal.ThrowUnless(price == KQ_FormulaData.GetServerMessageCost());

        // If the player has a message left, the client never received the reply to that purchase, and repeats it. Then
        // this changes no row, and the player does not pay again.
        int changedRows = call.Db.Execute(
            $"""
            INSERT INTO world_message (account, credits) VALUES ({ledger.Account}, 1)
            ON CONFLICT DO UPDATE SET credits = 1 WHERE credits = 0
            """
        );
        if (changedRows > 0)
            ledger.Charge(KQ_ResourceType.odin, price, NotEnoughOdin);

        return new Reply().AddTable(ledger.ChangedResources);
    }

    /// <summary>
    /// Sends a chat message to the sender's guild or to the whole world. A message to the world must have been bought,
    /// except on a battlefield.
    /// </summary>
    [Receives]
    public static void SendToGuildOrWorld(RoomMember sender, CS_CHAT_REQ request)
    {
        bool isForGuild = request.btGuild != 0;
        string text = KQ_ChatInfo.Clean(request.strChat);
        Refusal.ThrowUnless(text != "");

        bool isPaid = !isForGuild && TryUseWorldMessage(sender);
        Refusal.ThrowUnless(isForGuild || isPaid || IsOnBattlefield(sender));

        // A paid message does not count towards the flood limit.
        if (!isPaid && !TryCountLine(sender))
            return;

        var receivers = isForGuild ? CHAT_GUILD : KQ_ChatInfo.World;
        var message = new CS_CHAT_ACK
        {
            eType = receivers,
            strName = sender.Pass.Nickname,
            strChat = text,
            lUnitID = sender.Account,
        };
        SendToGroup(sender, receivers, message);
    }

    /// <summary>
    /// Announces a player's achievement, such as a rare item, or a guild's call for help. The client names a row of the
    /// showoff table, which has the text and decides who receives it.
    /// </summary>
    [Receives]
    public static void ShowOff(RoomMember sender, CS_SHOWOFF message)
    {
        var kind = (SHOW_KIND)message.btShowKind;
        var row = KQ_ShowoffData
            .m_vShowoffData.GetValueOrDefault((message.eShowType, kind))
            ?.Find(candidate => candidate.a_strTextKey == message.strShowKey);
        Refusal.ThrowUnless(row != null);

        // A call for help names the attacked guild or team. Teams have a name in the language of the sender only, so
        // any short text will do.
        bool isCallForHelp = kind == SHOW_KIND.Guild_Help;
        bool hasShortText = message.strValue1.Length <= MaxSideNameLength;
        Refusal.ThrowUnless(isCallForHelp ? hasShortText : IsValidAchievement(message));

        message.lUserID = sender.Account;
        message.strName = sender.Pass.Nickname;
        message.eType = row.a_eGroup;

        // Clients leave this text empty. A modified one could write anything into it.
        message.strValue2 = "";
        SendToGroup(sender, row.a_eGroup, message);
    }

    [ServiceCommand("runs a text over every player's notice bar")]
    public static string Announce(LocalService service, string text)
    {
        service.RoomServer.SendToEachPlayer(
            new CS_CHAT_ACK
            {
                eType = KQ_ChatInfo.World,
                eShowType = SHOW_TYPE.Announce,
                strChat = KQ_ChatInfo.Clean(text, MaxAnnouncementLength),
            }
        );
        return ServiceCommands.Done;
    }

    private static bool IsOnBattlefield(RoomMember sender) =>
        SessionOf(sender.Service, sender.Account, GAME_ROOM)?.Room.Rules is BattlefieldRules;

    private static bool TryUseWorldMessage(RoomMember sender) =>
        sender.Service.Db.Execute(
            $"UPDATE world_message SET credits = credits - 1 WHERE account = {sender.Account} AND credits > 0"
        ) == 1;

    /// <summary>
    /// Checks an announcement of what a player has got. Its text can only be the key of a name, so that nobody writes
    /// anything else here.
    /// </summary>
    private static bool IsValidAchievement(CS_SHOWOFF message)
    {
        // The rows of all other types are texts for the service's own reports.
        bool isForPlayers = message.eShowType is SHOW_TYPE.Char or SHOW_TYPE.Item or SHOW_TYPE.Resource;
        return isForPlayers && TextKeyOrEmpty().IsMatch(message.strValue1);
    }

    private static RoomMember? SessionOf(LocalService service, long account, GROUP_TYPE type) =>
        service.RoomServer.Members.FirstOrDefault(member => member.Account == account && member.Room.Key.Type == type);

    /// <summary>
    /// Sends a message to all players in the sender's own room of a certain type, such as the guild's chat. For the
    /// type World, sends it to the chats of all channels, because each player of the world is in one of them.
    /// </summary>
    private static void SendToGroup(RoomMember sender, GROUP_TYPE type, CS_MESSAGE message)
    {
        var packet = message.ToPacket();
        if (type != KQ_ChatInfo.World)
        {
            SessionOf(sender.Service, sender.Account, type)?.Room.Send(packet);
            return;
        }

        foreach (var room in sender.Server.Rooms)
        {
            if (room.Key.Type == CHAT_CHANNEL && room.Key.World == sender.Pass.World)
                room.Send(packet);
        }
    }

    [GeneratedRegex(@"\A(text_key_[A-Za-z0-9_]{1,80})?\z")]
    private static partial Regex TextKeyOrEmpty();
}
