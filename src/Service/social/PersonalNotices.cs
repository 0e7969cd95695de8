namespace Orvane.Service;

/// <summary>What is meant for one player alone. Without a chat session, as while the game is minimised, he gets it with the next.</summary>
internal sealed class PersonalNotices
{
    // A game that gets far more at once gives up its sessions.
    private const int MostMissed = 100;

    private static readonly TimeSpan BetweenMailNotices = TimeSpan.FromSeconds(1);

    private readonly List<(long Account, CS_MESSAGE Notice)> missed = [];
    private readonly Dictionary<long, DateTime> toldOfMail = [];

    private static PersonalNotices Own => Client.State<PersonalNotices>();

    public static void Send(LocalService service, long account, CS_MESSAGE notice)
    {
        if (Chat.LineTo(service, account) is { } line)
            line.Connection.Send(notice);
        else if (!Residents.Includes(service.Db, account))
            service.Db.AfterCommit(() => Keep(account, notice));
    }

    /// <summary>Lights the mail button. Of the many mails that a turn of the clock can bring, one is told of.</summary>
    public static void TellOfMail(LocalService service, long account)
    {
        var now = service.Clock.Exact;
        if ((now - Own.toldOfMail.GetValueOrDefault(account)).Duration() < BetweenMailNotices)
            return;

        Own.toldOfMail[account] = now;
        Send(service, account, new CS_FRIEND_ACK { btType = (byte)KQ_FriendItemEventAction.Mail });
    }

    private static void Keep(long account, CS_MESSAGE notice)
    {
        Own.missed.Add((account, notice));
        if (Own.missed.Count(one => one.Account == account) > MostMissed)
            Own.missed.RemoveAt(Own.missed.FindIndex(one => one.Account == account));
    }

    [On]
    private static void CatchUp(MemberJoined joined)
    {
        if (joined.Member.Group.Key.Type != GROUP_TYPE.CHAT_CHANNEL)
            return;

        var due = Own.missed.FindAll(one => one.Account == joined.Member.Account);
        Own.missed.RemoveAll(due.Contains);
        due.ForEach(one => joined.Member.Connection.Send(one.Notice));
    }

    // A game that signs in loads all of it anyway.
    [On]
    private static void Forget(AccountLoggedIn login) => Own.missed.RemoveAll(one => one.Account == login.Account.Serial);
}
