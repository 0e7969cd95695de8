namespace Orvane.Service;

/// <summary>What is meant for one player alone. Without a chat session, as while the game is minimised, he gets it with the next.</summary>
internal sealed class PersonalNotices
{
    private readonly List<(long Account, CS_MESSAGE Notice)> missed = [];

    private static PersonalNotices Own => Client.State<PersonalNotices>();

    public static void Send(LocalService service, long account, CS_MESSAGE notice)
    {
        if (Chat.LineTo(service, account) is { } line)
            line.Connection.Send(notice);
        else if (!Residents.Includes(service.Db, account))
            service.Db.AfterCommit(() => Own.missed.Add((account, notice)));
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
