namespace Orvane.Service;

/// <summary>The fight of a party that a waiting room has sent. Each boss that it kills earns its members a buff.</summary>
[RulesFor(KQ_StageType.realtimeraid)]
internal sealed class RealTimeRaidRules : RoomRules
{
    private readonly HashSet<long> heroes = [];
    private readonly HashSet<(long Hero, int Buff)> granted = [];

    public override bool IsOver => Slain == Stage!.a_vBossID.Count;

    private int Slain => Room.Fight.Monsters.Values.Count(monster => IsBoss(monster) && monster.IsDead);

    [On]
    public static void Allow(BuffAsked asked)
    {
        if ((KQ_BuffID)asked.BuffId is < KQ_BuffID.RealTimeRaid1 or > KQ_BuffID.RealTimeRaid4)
            return;
        var (hero, bosses) = (asked.Hero.Serial, asked.BuffId - (int)KQ_BuffID.RealTimeRaid1 + 1);
        asked.IsAllowed = asked.Hero.Service.Rooms.Of<RealTimeRaidRules>()
            .Exists(raid => raid.heroes.Contains(hero) && raid.Slain >= bosses && raid.granted.Add((hero, asked.BuffId)));
        asked.IsSpent = !asked.IsAllowed;
    }

    public override bool HasPlaceFor(Arrival arrival) => Guests?.Contains(arrival.Account) == true;

    public override LoginResult Admit(Arrival arrival) => HasPlaceFor(arrival) ? LoginResult.Accepted : LoginResult.Over;

    /// <summary>No start call comes before this stage. Whoever has started his game again is not paid twice.</summary>
    public override void Joined(Member member)
    {
        if (member.Arrival.Returns || Hero.Current(Service, member.Account) is not { } hero)
            return;
        var ledger = new Ledger(Service, member.Account, "live raid");
        var run = StageRun.Start(new(ledger, hero, Stage!, IsFree: true), []);
        if (heroes.Add(hero.Serial))
            run.ForgetLosses();
        run.PayUpTo(ledger, 0, 0);
    }

    /// <summary>The board is the room's own word.</summary>
    public override bool Relays(Member sender, CC_RECORD record) => record is not CC_SUBJUGATE_INFO;

    public override void Struck(Fighter target, Fighter? attacker, CS_DEFEND_REQ hit)
    {
        if (IsBoss(target))
            Room.Server.Hires.CountHit(Room, attacker, Stage!.a_vBossID.ToList().IndexOf(target.SpawnId));
    }
}
