namespace Orvane.Service;

/// <summary>
/// Sends messages that are meant for a single player. A message can get lost while the player is offline, changes
/// channels or loses the connection, so each is kept and sent again at the next chat login until it has arrived or is
/// no longer relevant.
/// </summary>
internal sealed class PersonalNotices
{
    // A client closes its sessions when it receives many more messages than this at once.
    private const int MaxPendingPerPlayer = 100;

    private static readonly TimeSpan MailNoticeInterval = TimeSpan.FromSeconds(1);

    // Oldest first.
    private readonly List<Notice> pendingNotices = [];

    // Everybody who has been online since the service started. Those who are offline may be back in a moment.
    private readonly HashSet<long> knownPlayers = [];

    // The players who were notified of mail within the last interval. The value is true if more mail has arrived since.
    private readonly Dictionary<long, bool> recentMailNotices = [];

    private static PersonalNotices State => Client.State<PersonalNotices>();

    /// <summary>Sends a message to a player. Does nothing for a resident.</summary>
    /// <param name="isRelevant">
    /// Checked each time before the message is sent again. Null for news that a client also loads when it signs in: the
    /// message is then dropped at the next sign-in.
    /// </param>
    public static void Send(LocalService service, long account, CS_MESSAGE message, Func<bool>? isRelevant = null)
    {
        if (Residents.IsResident(service.Db, account))
            return;

        var notice = new Notice(
            account,
            message,
            isRelevant: isRelevant ?? (() => true),
            isLoadedAtSignIn: isRelevant == null
        );
        service.Db.AfterCommit(() => AddAndSend(notice, Chat.ChannelSessionOf(service, account)));
    }

    /// <summary>
    /// Sends a message to all players who have been online since the service started, through any session they have.
    /// </summary>
    public static void SendToAll(LocalService service, CS_MESSAGE message)
    {
        foreach (long account in State.knownPlayers)
        {
            var sessions = service.RoomServer.Members.Where(member => member.Account == account).ToList();
            var chatSession = sessions.Find(session => session.Room.Key.Type == GROUP_TYPE.CHAT_CHANNEL);
            var notice = new Notice(account, message, isRelevant: () => true, isLoadedAtSignIn: true);
            AddAndSend(notice, chatSession ?? sessions.FirstOrDefault());
        }
    }

    /// <summary>
    /// Makes the client's mail button light up. If many mails arrive within a second, only the first is announced at
    /// once, and all others together at the end of that second.
    /// </summary>
    public static void NotifyOfMail(LocalService service, long account) =>
        service.Db.AfterCommit(() =>
        {
            if (State.recentMailNotices.ContainsKey(account))
            {
                State.recentMailNotices[account] = true;
                return;
            }

            State.recentMailNotices[account] = false;
            Send(service, account, new CS_FRIEND_ACK { btType = (byte)KQ_FriendItemEventAction.Mail });
            service.Clock.After(MailNoticeInterval, () =>
            {
                State.recentMailNotices.Remove(account, out bool hasMoreMail);
                if (hasMoreMail)
                    NotifyOfMail(service, account);
            });
        });

    private static void AddAndSend(Notice notice, RoomMember? session)
    {
        var pending = UpdatePending(notice.Account);
        if (pending.Count == MaxPendingPerPlayer)
            State.pendingNotices.Remove(pending[0]);
        State.pendingNotices.Add(notice);

        // The client ignores what it receives on a session that it is about to leave.
        if (session is { IsChangingRoom: false })
            SendNow(session, notice);
    }

    /// <summary>
    /// Sends notices, and then one request that the client has to answer. Its answer shows that all of them have
    /// arrived.
    /// </summary>
    private static void SendNow(RoomMember session, params List<Notice> notices)
    {
        notices.ForEach(notice => notice.SendTo(session));
        session.Connection.Send(new CPacket((short)LOCAL_EVENT.SESSION_ALIVE_REQ));
    }

    /// <summary>
    /// Drops the player's notices that have arrived or are no longer relevant. Returns the others, oldest first.
    /// </summary>
    private static List<Notice> UpdatePending(long account)
    {
        State.pendingNotices.RemoveAll(notice => notice.Account == account && !notice.IsPending);
        return State.pendingNotices.FindAll(notice => notice.Account == account);
    }

    [EventListener]
    private static void SendPending(RoomMemberJoined joined)
    {
        var session = joined.Member;
        State.knownPlayers.Add(session.Account);
        if (session.Room.Key.Type != GROUP_TYPE.CHAT_CHANNEL)
            return;

        var pending = UpdatePending(session.Account);
        if (pending.Count > 0)
            SendNow(session, pending);
    }

    // After signing in, the client loads everything that these notices would tell it.
    [EventListener]
    private static void DropLoadedNews(AccountLoggedIn login) =>
        State.pendingNotices.RemoveAll(notice => notice.Account == login.Account.Serial && notice.IsLoadedAtSignIn);

    /// <summary>
    /// A message for one player, which is sent again in each new session until the client has received it.
    /// </summary>
    /// <param name="isRelevant">Returns false when the message has become pointless.</param>
    /// <param name="isLoadedAtSignIn">True if the client also loads this news when it signs in.</param>
    private sealed class Notice(long account, CS_MESSAGE message, Func<bool> isRelevant, bool isLoadedAtSignIn)
    {
        private CSession? lastSession;

        // How many messages the service had received in that session when it sent the notice.
        private uint receivedBeforeNotice;

        public long Account => account;

        public bool IsLoadedAtSignIn => isLoadedAtSignIn;

        public bool IsPending => !HasArrived && isRelevant();

        /// <summary>
        /// True if the client has sent anything since it was sent the notice. Each client does so soon, unless its
        /// connection was dead already.
        /// </summary>
        private bool HasArrived => lastSession != null && lastSession.Traffic.Received != receivedBeforeNotice;

        public void SendTo(RoomMember session)
        {
            lastSession = session.Connection.Session;
            receivedBeforeNotice = lastSession.Traffic.Received;
            session.Connection.Send(message);
        }
    }
}
