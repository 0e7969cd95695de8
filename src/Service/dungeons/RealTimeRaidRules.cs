namespace Orvane.Service;

/// <summary>
/// The live raid, in which the players from a waiting room fight several bosses. The room counts the gold and
/// experience that each player earns, and pays them. For each defeated boss, the players can also get a buff.
/// </summary>
[RulesFor(KQ_StageType.realtimeraid)]
internal sealed class RealTimeRaidRules : RoomRules
{
    private const string LedgerReason = "live raid";

    private readonly HashSet<long> heroes = [];
    private readonly HashSet<(long Hero, int Buff)> grantedBuffs = [];
    private readonly Dictionary<long, Earnings> earnings = [];

    // The most damage that each boss has had. If a boss heals, damage up to this value brings no experience again.
    private readonly Dictionary<Fighter, int> highestDamage = [];

    // The players who took part when the last boss died, even if they had lost the connection.
    private List<long> winners = [];
    private TimeSpan victoryTime;

    public override bool IsOver => DefeatedBosses == Stage!.a_vBossID.Count;

    private Dictionary<int, KQ_UnitData> BossesBySpawnId => field ??= LevelTables.GetBosses(Service, Stage!);

    private int DefeatedBosses => Room.Fight.Monsters.Values.Count(monster => IsBoss(monster) && monster.IsDead);

    /// <summary>
    /// Allows a hero each of the four raid buffs once per raid. The first buff needs one defeated boss, the second two,
    /// and so on. If the hero cannot have it, the client shows no error.
    /// </summary>
    [EventListener]
    public static void AllowRaidBuff(BuffRequested asked)
    {
        var buff = (KQ_BuffID)asked.BuffId;
        if (buff is < KQ_BuffID.RealTimeRaid1 or > KQ_BuffID.RealTimeRaid4)
            return;

        long hero = asked.Hero.Serial;
        int requiredBosses = 1 + (buff - KQ_BuffID.RealTimeRaid1);
        var raid = asked
            .Hero.Service.RoomServer.GetRooms<RealTimeRaidRules>()
            .Find(rules =>
                rules.heroes.Contains(hero)
                && rules.DefeatedBosses >= requiredBosses
                && !rules.grantedBuffs.Contains((hero, asked.BuffId))
            );
        if (raid == null)
        {
            asked.IsSilentlyRefused = true;
            return;
        }

        raid.grantedBuffs.Add((hero, asked.BuffId));
        asked.IsAllowed = true;
    }

    /// <summary>
    /// True if a player who has restarted the game can return to this raid. After the victory, this is possible for a
    /// short time, so that the player sees the result.
    /// </summary>
    public bool CanReturn(long account)
    {
        bool hasEntered = Room.Fight.Heroes.ContainsKey(account);
        if (IsOver)
            return hasEntered && winners.Contains(account) && Service.Clock.Elapsed - victoryTime < Room.ReconnectTime;

        bool isExpected = AllowedAccounts!.Contains(account) && !hasEntered;
        return isExpected || Room.IsInParty(account);
    }

    public override bool HasPlaceFor(RoomJoinRequest joinRequest) =>
        AllowedAccounts != null && AllowedAccounts.Contains(joinRequest.Account);

    public override LoginResult CheckEntry(RoomJoinRequest joinRequest) =>
        HasPlaceFor(joinRequest) ? LoginResult.Accepted : LoginResult.Over;

    public override void OnJoined(RoomMember member)
    {
        var hero = Hero.FindCurrent(Service, member.Account);
        if (hero == null || member.JoinRequest.IsReconnect)
            return;

        // Other modes end an earlier run when the client starts a new one, but the live raid has no such call.
        StageRun.Delete(Service.Db, member.Account);
        heroes.Add(hero.Serial);
        EarningsOf(member.Account).Hero = hero.Serial;
    }

    /// <summary>
    /// Pays what the player has earned while away. By now the client has loaded the account, and can add the payment to
    /// it.
    /// </summary>
    public override void OnReady(RoomMember member)
    {
        base.OnReady(member);
        PayAndNotify(member);
    }

    /// <summary>
    /// Pays a player who has lost the connection, and again when their place is given up, because they earn on until
    /// then. A player who has left on purpose was paid before, and gets nothing more.
    /// </summary>
    public override void OnLeft(RoomMember member)
    {
        bool hasLeftOnPurpose = !Room.Fight.Heroes.ContainsKey(member.Account);
        if (hasLeftOnPurpose)
            AllowedAccounts!.Remove(member.Account);
        else
            PayOut(member.Account);
    }

    /// <summary>Drops the clients' own counts of the damage to the bosses. The room sends its count instead.</summary>
    public override bool TryPrepareRelay(RoomMember sender, CC_RECORD record) => record is not CC_SUBJUGATE_INFO;

    /// <summary>
    /// Gives experience for damage to a boss to all players who are alive, no matter who has dealt it. If the boss
    /// heals itself, the same damage counts only once.
    /// </summary>
    public override void OnHit(Fighter target, Fighter? attacker, CS_DEFEND_REQ hit)
    {
        if (!IsBoss(target))
            return;

        // If the attacker is a hired mercenary, the hit earns points. How many depends on the boss.
        int bossIndex = Stage!.a_vBossID.ToList().IndexOf(target.SpawnId);
        Room.Server.Hires.CountHit(Room, attacker, bossIndex);

        int damage = target.MaxHealth - target.Health;
        int newDamage = damage - highestDamage.GetValueOrDefault(target);
        if (newDamage <= 0)
            return;

        highestDamage[target] = damage;
        double experience = (double)BossesBySpawnId[target.SpawnId].a_lDropEXP * newDamage / target.MaxHealth;
        foreach (long account in AllowedAccounts!)
        {
            // Players who are still loading the raid have no hero yet, and get experience too.
            bool isDead = Room.Fight.Heroes.GetValueOrDefault(account) is { IsDead: true };
            if (!isDead)
                EarningsOf(account).Experience += experience * EventFactor(KQ_EventType.hottime_expboost);
        }
    }

    /// <summary>
    /// Counts the gold of a defeated boss for all players, and pays those who are here now. The others are paid when
    /// they come back.
    /// </summary>
    public override void OnKilled(Fighter victim, Fighter? killer)
    {
        if (!IsBoss(victim))
            return;

        double gold = BossesBySpawnId[victim.SpawnId].a_lDropGold * EventFactor(KQ_EventType.hottime_goldboost);
        foreach (long account in AllowedAccounts!)
            EarningsOf(account).Gold += gold;

        bool wasLastBoss = IsOver;
        if (wasLastBoss)
        {
            // For a short time, the winners can come back to see the result.
            winners = [.. Room.Party.Select(fighter => fighter.Id)];
            victoryTime = Service.Clock.Elapsed;
        }

        SendBossDamage();
        foreach (var member in Room.Members.Where(member => member.IsReady))
            PayAndNotify(member);
    }

    /// <summary>
    /// Pays what a player has earned since the last payment, and returns the totals that have been paid in this raid.
    /// </summary>
    public override (long Gold, long Experience)? PayOut(long account)
    {
        var earned = EarningsOf(account);

        // A client that is still entering has already loaded the account, and would miss this payment. OnReady pays it.
        // A client that is leaving would miss it too.
        bool missesPayment = Room.FindMember(account) is { IsReady: false } or { HasSubmittedEarnings: true };
        if (missesPayment)
            return (earned.PaidGold, earned.PaidExperience);

        // Rounding first removes the small errors of adding fractions, so that 99.9999999 becomes 100.
        long gold = (long)Math.Round(earned.Gold, 3);
        long experience = (long)Math.Round(earned.Experience, 3);

        // If the hero has been deleted since, the rest is lost.
        var hero = Hero.FindById(Service, earned.Hero);
        if (hero != null)
        {
            var ledger = new Ledger(Service, account, LedgerReason);
            ledger.Grant(KQ_ResourceType.gold, gold - earned.PaidGold);
            if (hero.Level < KQ_LevelData.a_iLevelMAX)
                ledger.AddExperience(hero, experience - earned.PaidExperience);
        }

        earned.PaidGold = gold;
        earned.PaidExperience = experience;
        return (gold, experience);
    }

    private void PayAndNotify(RoomMember member)
    {
        // nIndex stays 0, because this message answers no request.
        var (gold, experience) = PayOut(member.Account)!.Value;
        member.Connection.Send(new CS_SAVESTAGERESOURCE_ACK { lGold = gold, lExp = experience });
    }

    private double EventFactor(KQ_EventType type) =>
        1 + RunLimits.GetEventBonusPercent(Service, type, Service.Now) / 100.0;

    private Earnings EarningsOf(long account)
    {
        if (!earnings.TryGetValue(account, out var earned))
            earnings[account] = earned = new();
        return earned;
    }

    /// <summary>What a player has earned in this raid, and how much of it has been paid.</summary>
    private sealed class Earnings
    {
        /// <summary>The hero who has earned this. 0 until the player has entered the room.</summary>
        public long Hero { get; set; }

        public double Gold { get; set; }

        public double Experience { get; set; }

        public long PaidGold { get; set; }

        public long PaidExperience { get; set; }
    }
}
