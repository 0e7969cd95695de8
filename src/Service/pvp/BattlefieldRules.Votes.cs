namespace Orvane.Service;

// A team can vote to expel a member who does not fight. Each team has one vote at a time.
internal sealed partial class BattlefieldRules
{
    // Expelled players cannot enter a battlefield until the next opening.
    [Migration("battlefield_ban")]
    internal const string Tables =
        "CREATE TABLE battlefield_ban (account INTEGER PRIMARY KEY REFERENCES account, until INTEGER NOT NULL)";

    // Result of CS_KICKVOTESTART_REQ.
    private const byte VoteNotPossible = 1;

    // When each player has last hit somebody, or entered the battlefield.
    private readonly Dictionary<long, TimeSpan> lastActions = [];
    private readonly List<Vote> votes = [];

    /// <summary>
    /// Counts the arrival of a player as an action. A reconnection does not count, because idle players could otherwise
    /// avoid a vote by losing the connection.
    /// </summary>
    public override void OnJoined(RoomMember member)
    {
        if (!member.JoinRequest.IsReconnect)
            lastActions[member.Account] = Service.Clock.Elapsed;
    }

    public override void OnHit(Fighter target, Fighter? attacker, CS_DEFEND_REQ hit)
    {
        if (attacker != null && attacker != target)
            lastActions[attacker.Id] = Service.Clock.Elapsed;
    }

    /// <summary>Lets the sender's team vote on whether to expel one of its members, who must be idle.</summary>
    [Receives]
    internal static void RequestVote(RoomMember sender, CS_KICKVOTESTART_REQ request)
    {
        var battlefield = sender.GetRules<BattlefieldRules>();
        var target = sender.Room.FindMember(request.lTargetID);
        bool isTeammate = target != null && target != sender && target.Team == sender.Team;
        bool hasVote = battlefield.votes.Exists(vote => vote.Team == sender.Team);
        if (isTeammate && !hasVote && battlefield.IsIdle(target!))
        {
            battlefield.OpenVote(target!);
        }
        else
        {
            sender.Connection.Send(
                new CS_KICKVOTESTART_ACK { btResult = VoteNotPossible, lTargetID = request.lTargetID }
            );
        }
    }

    /// <summary>Counts the sender's answer in the vote of their team. Only the first answer counts.</summary>
    [Receives]
    internal static void AnswerVote(RoomMember sender, CS_KICKVOTE_REQ request)
    {
        var battlefield = sender.GetRules<BattlefieldRules>();
        var vote = battlefield.votes.Find(vote => vote.Voters.Contains(sender.Account));
        vote?.Answers.TryAdd(sender.Account, request.bAgree);
        battlefield.CloseAnsweredVotes();
    }

    private bool IsExpelled(long account) =>
        Service.Db.QueryScalar<long>($"SELECT until FROM battlefield_ban WHERE account = {account}")
        > Service.Now.Ticks;

    private bool IsIdle(RoomMember member)
    {
        var idleTime = Service.Clock.Elapsed - lastActions[member.Account];
        return idleTime.TotalSeconds >= Stage!.a_vStageBattleFieldData?.a_fNoActionTime;
    }

    private void OpenVote(RoomMember target)
    {
        var voters = Room.Members.FindAll(member => member.Team == target.Team && member != target);
        var vote = new Vote(target.Account, target.Team, voters.ConvertAll(voter => voter.Account));
        votes.Add(vote);
        foreach (var voter in voters)
            voter.Connection.Send(new CS_KICKVOTESTART_ACK { lTargetID = target.Account });
        Room.After(TimeSpan.FromSeconds(KQ_BattleFieldData.VoteSeconds), () => CloseVote(vote));
    }

    /// <summary>
    /// Closes the votes that everybody has answered. Players who have left without an answer do not count.
    /// </summary>
    private void CloseAnsweredVotes()
    {
        foreach (var vote in votes.ToList())
        {
            vote.Voters.RemoveAll(voter => Room.FindMember(voter) == null && !vote.Answers.ContainsKey(voter));
            if (vote.Answers.Count == vote.Voters.Count)
                CloseVote(vote);
        }
    }

    /// <summary>
    /// Ends a vote on whether to expel a player, and tells the team its result. More than half of the voters must
    /// agree. Players who have not answered count as agreeing.
    /// </summary>
    private void CloseVote(Vote vote)
    {
        bool wasOpen = votes.Remove(vote);
        if (!wasOpen)
            return;

        int agreeing = vote.Voters.Count(voter => vote.Answers.GetValueOrDefault(voter, defaultValue: true));
        bool isExpelled = 2 * agreeing > vote.Voters.Count;
        foreach (var member in Room.Members.Where(member => member.Team == vote.Team))
            member.Connection.Send(new CS_KICKVOTE_ACK { bAgree = isExpelled, lTarget = vote.Target });

        // The vote counts as an action, so that the team can't vote on the same player again at once.
        lastActions[vote.Target] = Service.Clock.Elapsed;
        if (isExpelled)
            Expel(vote.Target);
    }

    /// <summary>Disconnects a player, who cannot enter a battlefield again before the next opening.</summary>
    private void Expel(long account)
    {
        var openingRow = Service.Timetable.GetRow(FieldHours.BattlefieldName, nameof(KQ_BattleStatusType.ready));
        var nextOpening = openingRow.LastOccurrenceAt(Service.Now).Start + openingRow.Period;
        Service.Db.Execute(
            $"INSERT OR REPLACE INTO battlefield_ban (account, until) VALUES ({account}, {nextOpening.Ticks})"
        );

        var member = Room.FindMember(account);
        if (member != null)
            Disconnect(member, LoginResult.Kicked);
    }

    private sealed record Vote(long Target, byte Team, List<long> Voters)
    {
        /// <summary>The answers so far, by account. True means that the player agrees.</summary>
        public Dictionary<long, bool> Answers { get; } = [];
    }
}
