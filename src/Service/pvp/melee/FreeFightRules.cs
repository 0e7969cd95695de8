namespace Orvane.Service;

/// <summary>
/// One round of all against all. The room keeps the scores that count, and gives bots while players are few.
/// </summary>
[RulesFor(KQ_StageType.freefight, IsOpenField = true)]
internal sealed partial class FreeFightRules : RoomRules
{
    // A bot's id must fit the six digits that a network object id has for its host.
    private const long FirstBot = 900_001;
    private const int BotIds = 99_000;
    private const int PlayersWithoutBots = 4;

    /// <summary>Above the rate of any skill.</summary>
    private const float GreatestAttackRate = 30;

    private static readonly TimeSpan Introductions = TimeSpan.FromSeconds(2);

    // Who enters anew is a new fighter, and starts from nothing as his client does.
    private readonly Dictionary<Fighter, Score> scores = [];
    private Occurrence round = null!;
    private int botsMade;

    // Who has fought and what each has at the end; none before.
    private List<CC_RECORD>? resultRecords;

    public override int MaxPlayers => KQ_Constant.m_iFreeFightMaximum;

    public override IEnumerable<CC_RECORD> ResultRecords => resultRecords ?? [];

    public override bool IsOver => resultRecords != null;

    private bool IsScoring => !IsOver && FieldHours.FreeFight(Service) == KQ_FreeFightStatusType.start;

    private OrderedDictionary<long, Fighter> Fighters => Room.Fight.Heroes;

    /// <summary>Those who can win something now.</summary>
    private List<Fighter> Present => [.. Fighters.Values.Where(one => one.MaxHealth > 0 && Room.IsInParty(one.Owner))];

    private byte? FreeTeam =>
        Enumerable
            .Range(0, MaxPlayers)
            .Select(team => (byte?)team)
            .FirstOrDefault(team => Fighters.Values.All(one => one.Team != team));

    public static bool IsOpenTo(Hero hero, KQ_StageData stage) =>
        !MeleeRules.IsOpen(hero.Service) && MeleeRewards.StageOf(hero) == stage.a_iID;

    public override bool HasPlaceFor(RoomJoinRequest joinRequest) =>
        !IsOver && (Fighters.ContainsKey(joinRequest.Account) || FreeTeam != null);

    /// <summary>Who comes back after the end hears of it from the room that he has fought in.</summary>
    public override RoomKey ChooseRoom(RoomJoinRequest joinRequest) =>
        IsOver && joinRequest.IsReconnect ? Room.Key : base.ChooseRoom(joinRequest);

    /// <summary>
    /// Who has lost the connection has all of the round behind him but its end, which he can see without the room.
    /// </summary>
    public override LoginResult Admit(RoomJoinRequest joinRequest) =>
        Hero.FindCurrent(Service, joinRequest.Account) is { } hero && IsOpenTo(hero, Stage!) && HasPlaceFor(joinRequest)
            ? LoginResult.Accepted
        : joinRequest.IsReconnect ? LoginResult.Over
        : LoginResult.Unknown;

    public override byte TeamOf(RoomJoinRequest joinRequest) =>
        Fighters.GetValueOrDefault(joinRequest.Account)?.Team ?? FreeTeam!.Value;

    public override void OnOpened()
    {
        round = Service
            .Timetable.Row(FieldHours.FreeFightName, nameof(KQ_FreeFightStatusType.start))
            .RunningOrNextAt(Service.Now);
        PlanBuffs();
    }

    /// <summary>Who has lost another room to a crash fights here from now on, and only one score can be paid.</summary>
    public override void OnJoined(RoomMember member)
    {
        foreach (var other in Service.RoomServer.GetRooms<FreeFightRules>().Where(other => other != this))
            other.Fighters.Remove(member.Account);
        ScoreOf(Fighters[member.Account]).Hero = Hero.FindCurrent(Service, member.Account)!.Serial;
        ShareOutBots();
    }

    public override void OnLeft(RoomMember member) => ShareOutBots();

    /// <summary>
    /// He misses the hits on those who have not introduced themselves to him yet, and is told the scores once all have.
    /// </summary>
    public override void Ready(RoomMember member)
    {
        TellOfCard(member);
        Room.After(Introductions, () =>
        {
            Present.ForEach(one => Room.Send(new CS_BROADCASTING(Fill(new() { m_lUnitID = one.Id })).ToPacket()));
            TellOfBuff(member.Fighter);
        });
    }

    /// <summary>Whatever a client says of a score, the others hear the room's count.</summary>
    public override bool TryPrepareRelay(RoomMember sender, CC_RECORD record)
    {
        if (record is CC_ENTER bundle && ScoreOf(Fighters[bundle.m_lUnitID]) is var score)
            (bundle.m_iKillCount, score.Introduction) = (score.Kills, bundle);

        if (record is not CC_FREE_FIGHT_DATA standing)
            return true;
        if (!float.IsFinite(standing.m_fFreeFightPoint))
            return false;

        // It comes just before the revival that ends the streak.
        if (standing.m_iContinuityKILL == 0 && Fighters[standing.m_lUnitID] is { IsDead: true } fallen)
            ScoreOf(fallen).Streak = 0;
        Fill(standing);
        return true;
    }

    public override bool IsActionAllowed(RoomMember sender, CS_DEFEND_REQ request)
    {
        if (
            IsOver
            || request.m_btTargetTYPE != (byte)KQ_UnitType.Char
            || !Fighters.TryGetValue(request.m_lTargetID, out var target)
        )
        {
            return false;
        }

        if (request.m_btAction == KQ_DefendAction.Revival && target.IsDead && ScoreOf(target) is var score)
            (score.Streak, score.HasPaidRevival) = (score.HasPaidRevival ? score.Streak : 0, false);
        bool byFighter =
            request.m_btAction == KQ_DefendAction.Damage && request.m_btAttackTYPE == (byte)KQ_UnitType.Char;
        return !byFighter
            || (request.m_lAttackHost != target.Id && request.m_fFreeFightAttackRate is >= 0 and <= GreatestAttackRate);
    }

    /// <summary>The kill is counted here too, since sums in single precision depend on their order.</summary>
    public override void OnHit(Fighter target, Fighter? attacker, CS_DEFEND_REQ hit)
    {
        if (attacker == null)
            return;

        var score = ScoreOf(attacker);
        score.Kills += target.IsDead ? 1 : 0;
        if (!IsScoring)
            return;

        float bonus = Service.Clock.Elapsed < score.BonusEnds ? score.Bonus : 0;
        if (hit is { m_iDamage: >= 0, m_fFreeFightAttackRate: > 0 })
        {
            (score.Points, score.Hits) = (
                score.Points + FreeFightPoints.OfHit(hit.m_fFreeFightAttackRate, bonus),
                score.Hits + 1
            );
        }
        if (target.IsDead)
        {
            score.BestStreak = Math.Max(score.BestStreak, ++score.Streak);
            score.Points += FreeFightPoints.OfKill(score.Streak, bonus);
        }
    }

    [EventListener]
    internal static void KeepHours(StageStarting start)
    {
        bool isMeleeOpen = MeleeRules.IsOpen(start.Hero.Service);
        Refusal.ThrowUnless(
            start.Stage.a_eType != (isMeleeOpen ? KQ_StageType.freefight : KQ_StageType.melee),
            KQ_AccountCtrl.StageClosed
        );
        Refusal.ThrowUnless(start.Stage.a_eType != KQ_StageType.freefight || IsOpenTo(start.Hero, start.Stage));
    }

    [EventListener]
    internal static void KeepStreak(RevivalPaid paid)
    {
        foreach (
            var fight in paid
                .Service.RoomServer.GetRooms<FreeFightRules>()
                .Where(fight => fight.Stage!.a_iID == paid.Stage.a_iID)
        )
        {
            if (fight.Fighters.GetValueOrDefault(paid.Account) is { IsDead: true } fallen)
                fight.ScoreOf(fallen).HasPaidRevival = true;
        }
    }

    [EventListener]
    internal static void Settle(RoundEnded ended)
    {
        if (ended.Name == FieldHours.FreeFightName)
        {
            ended
                .Service.RoomServer.GetRooms<FreeFightRules>()
                .FindAll(fight => !fight.IsOver)
                .ForEach(fight => fight.End());
        }
    }

    private void End()
    {
        // All boards show the same, whatever a game has missed. They are told before the games hear that the round is
        // over. Those who are there have lost sight of whoever is away, and he may not have been greeted since he was
        // cut off the last time.
        var fighters = Fighters.Values.Select(one => ScoreOf(one).Introduction).OfType<CC_ENTER>().ToList();
        fighters.ForEach(fighter =>
            (fighter.m_bReply, fighter.m_vTRIGGERs, fighter.m_vACTIONs, fighter.m_iKillCount) = (
                false,
                [],
                [],
                ScoreOf(Fighters[fighter.m_lUnitID]).Kills
            )
        );
        var standings = Fighters.Keys.Select(id => Fill(new() { m_lUnitID = id })).ToList();
        foreach (
            var record in fighters
                .Where(fighter => Room.Find(Fighters[fighter.m_lUnitID].Owner) == null)
                .Concat<CC_RECORD>(standings)
        )
        {
            Room.Send(new CS_BROADCASTING(record));
        }
        resultRecords = [.. fighters, .. standings];

        // Also those whose connection has failed, and for whom the round has kept their place. They may play another
        // hero by now.
        foreach (var score in Fighters.Values.Where(one => !one.IsBot).Select(ScoreOf))
        {
            if (Hero.FindById(Service, score.Hero) is { } hero)
                MeleeRewards.Award(hero, (int)score.Points);
        }

        Room.After(MeleeRules.TimeToLeave, () => MeleeRules.PutOut(Room));
    }

    private void ShareOutBots()
    {
        if (IsOver)
            return;

        var bots = Fighters.Values.Where(one => one.IsBot).ToList();
        if (Room.Party.Count >= PlayersWithoutBots)
        {
            bots.ForEach(bot => Room.Fight.RemoveBot(bot.Id));
            return;
        }

        foreach (var host in Room.Members.Where(member => !bots.Exists(bot => bot.Owner == member.Account)))
        {
            if (FreeTeam is { } team)
                Room.Fight.AddBot(host, NextBotId(), team);
        }
    }

    private long NextBotId()
    {
        long id = FirstBot + botsMade++ % BotIds;
        return Fighters.ContainsKey(id) || Account.FindById(Service.Db, id) != null ? NextBotId() : id;
    }

    private Score ScoreOf(Fighter fighter) => scores.GetValueOrDefault(fighter) ?? (scores[fighter] = new());

    private CC_FREE_FIGHT_DATA Fill(CC_FREE_FIGHT_DATA record)
    {
        var score = ScoreOf(Fighters[record.m_lUnitID]);
        (record.m_fFreeFightPoint, record.m_iAttackCount) = (score.Points, score.Hits);
        (record.m_iContinuityKILL, record.m_iBestContinuityKILL) = (score.Streak, score.BestStreak);
        return record;
    }

    private sealed class Score
    {
        public long Hero;
        public float Points;
        public int Hits,
            Kills,
            Streak,
            BestStreak;
        public bool HasPaidRevival;

        /// <summary>The last that his client has given of him.</summary>
        public CC_ENTER? Introduction;

        /// <summary>On points, in per cent.</summary>
        public float Bonus;
        public TimeSpan BonusEnds;

        /// <summary>What he has won while he was away.</summary>
        public (int Buff, TimeSpan Ends) Unheard;
    }
}
