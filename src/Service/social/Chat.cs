using System.Text.RegularExpressions;
using static P6NetCommon.GROUP_TYPE;

namespace Orvane.Service;

/// <summary>Who hears a line, and under whose name. Nothing but an announcement leaves its world.</summary>
internal static partial class Chat
{
    public const int HighestChannel = 999;

    [SchemaStep("chat")]
    internal const string Tables = "CREATE TABLE world_message (account INTEGER PRIMARY KEY REFERENCES account, credits INTEGER NOT NULL)";

    private const int LongestAnnouncement = 200;
    private const int LongestTeamName = 16;
    private const int NoOdin = -18;

    private static readonly TimeSpan Burst = TimeSpan.FromSeconds(KQ_ChatInfo.SecondsOfABurst);

    /// <summary>The session on which a player gets what is meant for him alone; null while he is away.</summary>
    public static Member? LineTo(LocalService service, long account) => SessionOf(service, account, CHAT_CHANNEL);

    /// <summary>Makes a line that is to be relayed a plain one of its session's group.</summary>
    public static bool Admits(Member sender, CC_CHAT line)
    {
        (line.m_eTYPE, line.m_eShowType, line.m_eShowKind) = (sender.Group.Key.Type, SHOW_TYPE.None, SHOW_KIND.Count);
        line.m_strMSG = KQ_ChatInfo.Clean(line.m_strMSG);
        return MaySpeak(sender);
    }

    /// <summary>Counts a line. Whoever floods, on all his sessions together, is told so in its place.</summary>
    /// <param name="whisperedTo">Named in the notice, since a dropped whisper has no echo.</param>
    public static bool MaySpeak(Member sender, long whisperedTo = 0)
    {
        var now = sender.Service.Clock.Elapsed;
        sender.Spoke.RemoveAll(at => now - at >= Burst);
        if (sender.Server.Members.Where(one => one.Account == sender.Account).Sum(one => one.Spoke.Count(at => now - at < Burst))
            < KQ_ChatInfo.MostLinesInABurst)
        {
            sender.Spoke.Add(now);
            return true;
        }

        HoldBack(sender, "text_key_chat_too_fast", whisperedTo);
        return false;
    }

    /// <summary>Tells a player why nobody gets his line.</summary>
    /// <param name="whisperedTo">0 for a line that was no whisper.</param>
    public static void HoldBack(Member sender, string reasonKey, long whisperedTo) => sender.Connection.Send(new CS_CHAT_ACK
    {
        eType = KQ_ChatInfo.World, eShowType = SHOW_TYPE.ChatBan, strChat = reasonKey, lUnitID = whisperedTo,
    });

    [Answers(KQ_API.kq_use_odin)]
    public static Reply BuyWorldMessage(WebCall call)
    {
        var ledger = call.LedgerOf(Account.HeldBy(call).Serial);
        Refusal.Unless(call.Long("lOdin") == KQ_FormulaData.GetServerMessageCost());

        // Whoever asks again while a message is still owed to him has never heard that he has paid.
        bool isNew = call.Db.Execute($"""
            INSERT INTO world_message (account, credits) VALUES ({ledger.Account}, 1)
            ON CONFLICT DO UPDATE SET credits = 1 WHERE credits = 0
            """) == 1;
        if (isNew)
            ledger.Charge(KQ_ResourceType.odin, call.Long("lOdin"), NoOdin);

        return new Reply().Table(ledger.ChangedResources);
    }

    [Receives]
    public static void Proclaim(Member sender, CS_CHAT_REQ request)
    {
        var group = request.btGuild != 0 ? CHAT_GUILD : KQ_ChatInfo.World;
        bool free = group == CHAT_GUILD || SessionOf(sender.Service, sender.Account, GAME_ROOM)?.Group.Rules is BattlefieldRules;
        string text = KQ_ChatInfo.Clean(request.strChat);
        Refusal.Unless(text != "");

        // What has been paid for is no flood.
        bool paid = group != CHAT_GUILD
            && sender.Service.Db.Execute(
                $"UPDATE world_message SET credits = credits - 1 WHERE account = {sender.Account} AND credits > 0") == 1;
        Refusal.Unless(paid || free);
        if (paid || MaySpeak(sender))
            Tell(
                sender, group, new CS_CHAT_ACK { eType = group, strName = sender.Pass.Nickname, strChat = text, lUnitID = sender.Account });
    }

    [Receives]
    public static void ShowOff(Member sender, CS_SHOWOFF feat)
    {
        var kind = (SHOW_KIND)feat.btShowKind;
        var row = KQ_ShowoffData.m_vShowoffData.GetValueOrDefault((feat.eShowType, kind))?.Find(one => one.a_strTextKey == feat.strShowKey);

        // The other rows word what the service itself reports.
        Refusal.Unless(row != null
            && (feat.eShowType is SHOW_TYPE.Char or SHOW_TYPE.Item or SHOW_TYPE.Resource || kind == SHOW_KIND.Guild_Help));

        // A team is read by its number. Its name is for whoever reads only that.
        Refusal.Unless(kind != SHOW_KIND.Guild_Help ? KeyOrNothing().IsMatch(feat.strValue1)
            : feat.iValue1 > 0 ? feat.strValue1.Length <= LongestTeamName
            : Guild.Named(sender.Service, sender.Pass.World, feat.strValue1) != null);
        (feat.lUserID, feat.strName, feat.eType, feat.strValue2) = (sender.Account, sender.Pass.Nickname, row.a_eGroup, "");
        Tell(sender, row.a_eGroup, feat);
    }

    [Order("runs a text over every player's notice bar")]
    public static string Announce(LocalService service, string text)
    {
        service.Rooms.TellEachPlayer(new CS_CHAT_ACK
        {
            eType = KQ_ChatInfo.World, eShowType = SHOW_TYPE.Announce, strChat = KQ_ChatInfo.Clean(text, LongestAnnouncement),
        });
        return Orders.Done;
    }

    private static Member? SessionOf(LocalService service, long account, GROUP_TYPE type) =>
        service.Rooms.Members.FirstOrDefault(member => member.Account == account && member.Group.Key.Type == type);

    /// <summary>To the group of that kind which the sender is in, or to all channels of his world.</summary>
    private static void Tell(Member sender, GROUP_TYPE type, CS_MESSAGE message)
    {
        var packet = message.ToPacket();
        var own = SessionOf(sender.Service, sender.Account, type)?.Group;
        foreach (var group in sender.Server.Groups)
        {
            if (type == KQ_ChatInfo.World ? (group.Key.World, group.Key.Type) == (sender.Pass.World, CHAT_CHANNEL) : group == own)
                group.Send(packet);
        }
    }

    [GeneratedRegex(@"\A(text_key_[A-Za-z0-9_]{1,80})?\z")]
    private static partial Regex KeyOrNothing();
}
