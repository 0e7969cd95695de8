namespace Orvane.Service;

/// <summary>What is meant for one player alone. Without a chat session, as while his machine sleeps, he gets it with the next.</summary>
internal sealed class PersonalNotices
{
    // A game that gets far more at once gives up its sessions.
    private const int MostMissed = 100;

    private static readonly TimeSpan BetweenMailNotices = TimeSpan.FromSeconds(1);

    private readonly List<(long Account, CS_MESSAGE Notice, Func<bool>? Matters)> missed = [];

    // Who was told of mail within the last second, and whether more has come since.
    private readonly Dictionary<long, bool> toldOfMail = [];

    private static PersonalNotices Own => Client.State<PersonalNotices>();

    /// <param name="matters">
    /// Asked when he is back. News that comes with it is nothing that a game loads, so that it also waits for one which is started again.
    /// </param>
    public static void Send(LocalService service, long account, CS_MESSAGE notice, Func<bool>? matters = null)
    {
        if (Chat.LineTo(service, account) is { } line)
            line.Connection.Send(notice);
        else if (!Residents.Includes(service.Db, account))
            service.Db.AfterCommit(() => Keep(account, notice, matters));
    }

    /// <summary>Lights the mail button. Of many mails within a second, the first is told of at once and the rest together.</summary>
    public static void TellOfMail(LocalService service, long account) => service.Db.AfterCommit(() =>
    {
        if (!Own.toldOfMail.TryAdd(account, false))
        {
            Own.toldOfMail[account] = true;
            return;
        }

        Send(service, account, new CS_FRIEND_ACK { btType = (byte)KQ_FriendItemEventAction.Mail });
        service.Clock.After(BetweenMailNotices, () =>
        {
            if (Own.toldOfMail.Remove(account, out bool more) && more)
                TellOfMail(service, account);
        });
    });

    private static void Keep(long account, CS_MESSAGE notice, Func<bool>? matters)
    {
        Own.missed.RemoveAll(one => one.Account == account && one.Matters?.Invoke() == false);
        Own.missed.Add((account, notice, matters));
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
        due.FindAll(one => one.Matters?.Invoke() != false).ForEach(one => joined.Member.Connection.Send(one.Notice));
    }

    // A game that signs in loads the rest anyway.
    [On]
    private static void Forget(AccountLoggedIn login) =>
        Own.missed.RemoveAll(one => one.Account == login.Account.Serial && one.Matters == null);
}
