namespace Orvane.Service;

/// <summary>The fight of a party that a waiting room has sent. Each boss that it kills earns its members a buff.</summary>
[RulesFor(KQ_StageType.realtimeraid)]
internal sealed class RealTimeRaidRules : RoomRules
{
    private readonly HashSet<long> heroes = [];
    private readonly HashSet<(long Hero, int Buff)> granted = [];
    private readonly Dictionary<long, Purse> purses = [];

    // The most life that each boss has lost. What it regains is not earned again.
    private readonly Dictionary<Fighter, int> wounds = [];

    // Who took part as the last boss fell, whether he was there or not.
    private List<long> victors = [];
    private TimeSpan wonAt;

    public override bool IsOver => Slain == Stage!.a_vBossID.Count;

    private Dictionary<int, KQ_UnitData> Bosses => field ??= LevelTables.Bosses(Service, Stage!);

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

    /// <summary>
    /// Whether one who has started his game again is led back: to the fight, even if he has never reached it, or to the victory that he has
    /// missed.
    /// </summary>
    public bool Expects(long account) => IsOver
        ? victors.Contains(account) && Room.Fight.Heroes.ContainsKey(account) && Service.Clock.Elapsed - wonAt < Group.Absence
        : Room.TakesPart(account) || (Guests!.Contains(account) && !Room.Fight.Heroes.ContainsKey(account));

    public override bool HasPlaceFor(Arrival arrival) => Guests?.Contains(arrival.Account) == true;

    public override LoginResult Admit(Arrival arrival) => HasPlaceFor(arrival) ? LoginResult.Accepted : LoginResult.Over;

    /// <summary>No start call comes before this stage, and none of another is paid any more.</summary>
    public override void Joined(Member member)
    {
        if (member.Arrival.Returns || Hero.Current(Service, member.Account) is not { } hero)
            return;
        StageRun.Leave(new Ledger(Service, member.Account, "live raid"));
        heroes.Add(hero.Serial);

        // What one hero has missed is not another's.
        if (PurseOf(member.Account).Hero is > 0 and var other && other != hero.Serial)
            purses.Remove(member.Account);
        PurseOf(member.Account).Hero = hero.Serial;
    }

    /// <summary>What he has missed comes after the room's objects, and so after what his game has loaded.</summary>
    public override void Ready(Member member)
    {
        base.Ready(member);
        Pay(member);
    }

    /// <summary>
    /// Whoever leaves for good has handed in his stay before, and has no share in what follows. Anybody else is paid as he goes, and once
    /// his place is given up for what that has earned.
    /// </summary>
    public override void Left(Member member)
    {
        if (Room.Fight.Heroes.ContainsKey(member.Account))
            PayOut(member.Account);
        else
            Guests!.Remove(member.Account);
    }

    /// <summary>The board is the room's own word.</summary>
    public override bool Relays(Member sender, CC_RECORD record) => record is not CC_SUBJUGATE_INFO;

    /// <summary>All who stand gain by what any of them does.</summary>
    public override void Struck(Fighter target, Fighter? attacker, CS_DEFEND_REQ hit)
    {
        if (!IsBoss(target))
            return;
        Room.Server.Hires.CountHit(Room, attacker, Stage!.a_vBossID.ToList().IndexOf(target.SpawnId));
        var (before, now) = (wounds.GetValueOrDefault(target), target.Full - target.Life);
        if (now <= before)
            return;
        wounds[target] = now;
        double experience = (double)Bosses[target.SpawnId].a_lDropEXP * (now - before) / target.Full;
        foreach (long account in Guests!.Where(one => Room.Fight.Heroes.GetValueOrDefault(one) is not { IsDead: true }))
            PurseOf(account).Experience += experience * HotTime(KQ_EventType.hottime_expboost);
    }

    public override void Fell(Fighter victim, Fighter? killer)
    {
        if (!IsBoss(victim))
            return;
        Guests!.ForEach(account => PurseOf(account).Gold += Bosses[victim.SpawnId].a_lDropGold * HotTime(KQ_EventType.hottime_goldboost));
        if (IsOver)
            (victors, wonAt) = ([.. Room.Party.Select(one => one.Id)], Service.Clock.Elapsed);
        TellShares();
        Room.Members.FindAll(member => member.IsReady).ForEach(Pay);
    }

    /// <summary>Whoever is on his way in hears what he has had so far, since his game has loaded that.</summary>
    public override (long Gold, long Experience)? PayOut(long account)
    {
        var purse = PurseOf(account);
        if (Room.Find(account) is { IsReady: false })
            return (purse.PaidGold, purse.PaidExperience);
        var (gold, experience) = ((long)Math.Round(purse.Gold, 3), (long)Math.Round(purse.Experience, 3));
        if (Hero.Any(Service, purse.Hero) is { } hero)
        {
            var ledger = new Ledger(Service, account, "live raid");
            ledger.Pay(KQ_ResourceType.gold, gold - purse.PaidGold);
            if (hero.Level < KQ_LevelData.a_iLevelMAX)
                ledger.AddExperience(hero, experience - purse.PaidExperience);
        }

        return (purse.PaidGold, purse.PaidExperience) = (gold, experience);
    }

    /// <summary>It answers no request, and so has no number.</summary>
    private void Pay(Member member)
    {
        var (gold, experience) = PayOut(member.Account)!.Value;
        member.Connection.Send(new CS_SAVESTAGERESOURCE_ACK { lGold = gold, lExp = experience });
    }

    private double HotTime(KQ_EventType kind) => 1 + RunLimits.EventBonus(Service, kind, Service.Now) / 100.0;

    private Purse PurseOf(long account) => purses.TryGetValue(account, out var held) ? held : purses[account] = new();

    /// <summary>What the room has counted for one of its guests, also while he is away, and how much of that he has.</summary>
    private sealed class Purse
    {
        /// <summary>None before he has come.</summary>
        public long Hero { get; set; }

        public double Gold { get; set; }

        public double Experience { get; set; }

        public long PaidGold { get; set; }

        public long PaidExperience { get; set; }
    }
}
