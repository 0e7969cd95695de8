namespace Orvane.Service;

/// <summary>What is meant for one player alone. It waits until he is back, or until it no longer matters.</summary>
internal sealed class PersonalNotices
{
    // A game that gets far more at once gives up its sessions.
    private const int MostOwed = 100;

    private static readonly TimeSpan BetweenMailNotices = TimeSpan.FromSeconds(1);

    private readonly List<Notice> notices = [];

    // Everybody who has been here since the service began. Whoever has gone may only be away for a moment.
    private readonly HashSet<long> met = [];

    // Who was told of mail within the last second, and whether more has come since.
    private readonly Dictionary<long, bool> toldOfMail = [];

    private static PersonalNotices Own => Client.State<PersonalNotices>();

    /// <param name="matters">
    /// Asked when he is back. News that comes with it is nothing that a game loads, so that it also waits for one which is started again.
    /// </param>
    public static void Send(LocalService service, long account, CS_MESSAGE message, Func<bool>? matters = null)
    {
        if (!Residents.Includes(service.Db, account))
            service.Db.AfterCommit(() => Add(new(account, message, matters), Chat.LineTo(service, account)));
    }

    /// <summary>To all who are here or may come back, also to those whom the chat does not reach.</summary>
    public static void SendToAll(LocalService service, CS_MESSAGE message)
    {
        foreach (long account in Own.met)
        {
            var lines = service.Rooms.Members.Where(member => member.Account == account);
            Add(new(account, message, null), lines.MinBy(line => line.Group.Key.Type != GROUP_TYPE.CHAT_CHANNEL));
        }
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

    private static void Add(Notice notice, Member? line)
    {
        if (OwedTo(notice.Account) is { Count: MostOwed } owed)
            Own.notices.Remove(owed[0]);
        Own.notices.Add(notice);
        if (line is { IsMoving: false })
            Tell(line, notice);
    }

    // One sign of life answers for all that was told before it, and a game takes only so many messages at once.
    private static void Tell(Member line, params List<Notice> due)
    {
        due.ForEach(one => one.Tell(line));
        line.Connection.Send(new CPacket((short)LOCAL_EVENT.SESSION_ALIVE_REQ));
    }

    private static List<Notice> OwedTo(long account)
    {
        Own.notices.RemoveAll(one => one.Account == account && !one.IsOwed);
        return Own.notices.FindAll(one => one.Account == account);
    }

    [On]
    private static void CatchUp(MemberJoined joined)
    {
        Own.met.Add(joined.Member.Account);
        if (joined.Member.Group.Key.Type == GROUP_TYPE.CHAT_CHANNEL && OwedTo(joined.Member.Account) is { Count: > 0 } owed)
            Tell(joined.Member, owed);
    }

    // A game that signs in loads the rest anyway.
    [On]
    private static void Forget(AccountLoggedIn login) =>
        Own.notices.RemoveAll(one => one.Account == login.Account.Serial && one.Matters == null);

    private sealed class Notice(long account, CS_MESSAGE message, Func<bool>? matters)
    {
        private CSession? line;
        private uint heard;

        public long Account => account;

        public Func<bool>? Matters => matters;

        /// <summary>The line may have been dead already when it took the notice. It was alive if anything has come from it since.</summary>
        public bool IsOwed => (line == null || line.Traffic.Received == heard) && matters?.Invoke() != false;

        public void Tell(Member member)
        {
            line = member.Connection.Session;
            heard = line.Traffic.Received;
            member.Connection.Send(message);
        }
    }
}
