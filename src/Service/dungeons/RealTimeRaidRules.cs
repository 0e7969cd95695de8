namespace Orvane.Service;

/// <summary>The fight of a party that a waiting room has sent. Each boss that it kills earns its members a buff.</summary>
[RulesFor(KQ_StageType.realtimeraid)]
internal sealed class RealTimeRaidRules : RoomRules
{
    private readonly HashSet<long> party = [];
    private readonly HashSet<int> slain = [];
    private readonly HashSet<(long Account, int Buff)> granted = [];

    public override int Places => RaidRoomRules.Seats;

    public override bool IsOver => Stage!.a_vBossID.All(slain.Contains);

    [On]
    public static void Allow(BuffAsked asked)
    {
        if ((KQ_BuffID)asked.BuffId is < KQ_BuffID.RealTimeRaid1 or > KQ_BuffID.RealTimeRaid4)
            return;
        var (account, bosses) = (asked.Hero.Account, asked.BuffId - (int)KQ_BuffID.RealTimeRaid1 + 1);
        asked.IsAllowed = asked.Hero.Service.Rooms.Of<RealTimeRaidRules>()
            .Exists(raid => raid.party.Contains(account) && raid.slain.Count >= bosses && raid.granted.Add((account, asked.BuffId)));
        asked.IsSpent = !asked.IsAllowed;
    }

    public override bool HasPlaceFor(Arrival arrival) => Guests != null && base.HasPlaceFor(arrival);

    public override GroupKey Choose(Arrival arrival) => Room.Key;

    public override LoginResult Admit(Arrival arrival) => HasPlaceFor(arrival) ? LoginResult.Accepted : LoginResult.Over;

    /// <summary>No start call comes before this stage, so the first login opens the run.</summary>
    public override void Joined(Member member)
    {
        if (party.Add(member.Account) && Hero.Current(Service, member.Account) is { } hero)
            StageRun.Start(new(new Ledger(Service, member.Account, "live raid"), hero, Stage!), []);
    }

    /// <summary>The board is the room's own word.</summary>
    public override bool Relays(Member sender, CC_RECORD record) => record is not CC_SUBJUGATE_INFO;

    public override void Struck(Fighter target, Fighter? attacker, CS_DEFEND_REQ hit)
    {
        if (IsBoss(target))
            Room.Server.Hires.CountHit(Room, attacker, Stage!.a_vBossID.ToList().IndexOf(target.SpawnId));
    }

    public override void Fell(Fighter victim, Fighter? killer)
    {
        if (IsBoss(victim))
            slain.Add(victim.SpawnId);
    }
}
