namespace Orvane.Service;

// A team votes an idle member off the field. Each team has one vote at a time.
internal sealed partial class BattlefieldRules
{
    [Migration("battlefield_ban")]
    internal const string Tables =
        "CREATE TABLE battlefield_ban (account INTEGER PRIMARY KEY REFERENCES account, until INTEGER NOT NULL)";

    private const byte NoVote = 1;

    private readonly Dictionary<long, TimeSpan> activeAt = [];
    private readonly List<Vote> votes = [];

    /// <summary>Coming back does not count as a hit, or a lost connection would spare an idler.</summary>
    public override void OnJoined(RoomMember member)
    {
        if (!member.JoinRequest.IsReconnect)
            activeAt[member.Account] = Service.Clock.Elapsed;
    }

    public override void OnHit(Fighter target, Fighter? attacker, CS_DEFEND_REQ hit)
    {
        if (attacker != null && attacker != target)
            activeAt[attacker.Id] = Service.Clock.Elapsed;
    }

    [Receives]
    internal static void Propose(RoomMember sender, CS_KICKVOTESTART_REQ request)
    {
        var field = sender.Rules<BattlefieldRules>();
        if (
            sender.Room.Find(request.lTargetID) is { } target
            && target != sender
            && target.Team == sender.Team
            && field.IsIdle(target)
            && !field.votes.Exists(vote => vote.Team == sender.Team)
        )
        {
            field.OpenVote(target);
        }
        else
        {
            sender.Connection.Send(new CS_KICKVOTESTART_ACK { btResult = NoVote, lTargetID = request.lTargetID });
        }
    }

    [Receives]
    internal static void Cast(RoomMember sender, CS_KICKVOTE_REQ request)
    {
        var field = sender.Rules<BattlefieldRules>();
        field.votes.Find(vote => vote.Voters.Contains(sender.Account))?.Ballots.TryAdd(sender.Account, request.bAgree);
        field.CountBallots();
    }

    private bool IsExpelled(long account) =>
        Service.Db.QueryScalar<long>($"SELECT until FROM battlefield_ban WHERE account = {account}")
        > Service.Now.Ticks;

    private bool IsIdle(RoomMember member) =>
        (Service.Clock.Elapsed - activeAt[member.Account]).TotalSeconds
        >= Stage!.a_vStageBattleFieldData?.a_fNoActionTime;

    private void OpenVote(RoomMember target)
    {
        var voters = Room.Members.FindAll(member => member.Team == target.Team && member != target);
        var vote = new Vote(target.Account, target.Team, voters.ConvertAll(voter => voter.Account));
        votes.Add(vote);
        voters.ForEach(voter => voter.Connection.Send(new CS_KICKVOTESTART_ACK { lTargetID = target.Account }));
        Room.After(TimeSpan.FromSeconds(KQ_BattleFieldData.VoteSeconds), () => CloseVote(vote));
    }

    /// <summary>Who has left without voting has no say.</summary>
    private void CountBallots()
    {
        foreach (var vote in votes.ToList())
        {
            vote.Voters.RemoveAll(voter => Room.Find(voter) == null && !vote.Ballots.ContainsKey(voter));
            if (vote.Ballots.Count == vote.Voters.Count)
                CloseVote(vote);
        }
    }

    private void CloseVote(Vote vote)
    {
        if (!votes.Remove(vote))
            return;

        bool expels = 2 * vote.Voters.Count(voter => vote.Ballots.GetValueOrDefault(voter, true)) > vote.Voters.Count;
        foreach (var member in Room.Members.Where(member => member.Team == vote.Team))
            member.Connection.Send(new CS_KICKVOTE_ACK { bAgree = expels, lTarget = vote.Target });
        activeAt[vote.Target] = Service.Clock.Elapsed;
        if (!expels)
            return;

        var opening = Service.Timetable.Row(FieldHours.BattlefieldName, nameof(KQ_BattleStatusType.ready));
        long until = (opening.LastAt(Service.Now).Start + opening.Period).Ticks;
        Service.Db.Execute($"INSERT OR REPLACE INTO battlefield_ban (account, until) VALUES ({vote.Target}, {until})");
        if (Room.Find(vote.Target) is { } target)
            Dismiss(target, LoginResult.Kicked);
    }

    private sealed record Vote(long Target, byte Team, List<long> Voters)
    {
        public Dictionary<long, bool> Ballots { get; } = [];
    }
}
