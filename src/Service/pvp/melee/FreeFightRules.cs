namespace Orvane.Service;

/// <summary>
/// One round of the free fight, in which everybody fights against everybody. The room counts the scores, and adds bots
/// while there are few players.
/// </summary>
[RulesFor(KQ_StageType.freefight, IsOpenField = true)]
internal sealed partial class FreeFightRules : RoomRules
{
    /// <summary>
    /// Lowest id of a bot. Clients build the ids of objects from the id of their owner, which can have six digits at
    /// most.
    /// </summary>
    private const long FirstBotId = 900_001;
    private const int BotIdCount = 99_000;

    /// <summary>From this number of players on, there are no bots.</summary>
    private const int PlayersWithoutBots = 4;

    /// <summary>
    /// Percentage of its health with which a bot enters. It is a copy of the player's hero, and the AI uses skills so
    /// well that players would lose most fights against an unhurt one. With 5 less, players win one more of 12 fights
    /// ("./balance duels").
    /// </summary>
    private const int BotHealth = 90;

    /// <summary>The same for players without melee points, who would die within seconds.</summary>
    private const int FirstBotHealth = 25;

    /// <summary>Highest attack rate that the room accepts. No skill has a higher one.</summary>
    private const float MaxAttackRate = 30;

    /// <summary>How long the clients need to introduce their heroes to a player who has just entered.</summary>
    private static readonly TimeSpan TimeForIntroductions = TimeSpan.FromSeconds(2);

    // A player who leaves and enters again gets a new fighter, and so a new score. The client starts again too.
    private readonly Dictionary<Fighter, Score> scores = [];
    private Occurrence round = null!;
    private int createdBots;

    // The fighters and scores at the end of the round, or null until then.
    private List<CC_RECORD>? resultRecords;

    public override int MaxPlayers => KQ_Constant.m_iFreeFightMaximum;

    public override IEnumerable<CC_RECORD> ResultRecords => resultRecords ?? [];

    public override bool IsOver => resultRecords != null;

    /// <summary>True while hits count. Before the start and after the end, players can fight without points.</summary>
    private bool IsScoring => !IsOver && FieldHours.GetFreeFightStatus(Service) == KQ_FreeFightStatusType.start;

    private OrderedDictionary<long, Fighter> Fighters => Room.Fight.Heroes;

    /// <summary>
    /// The fighters who can get a buff now: those who have entered the fight and whose player takes part.
    /// </summary>
    private List<Fighter> PresentFighters =>
        [.. Fighters.Values.Where(fighter => fighter.MaxHealth > 0 && Room.IsInParty(fighter.Owner))];

    /// <summary>A team without a fighter, or null if there is none. Each fighter has a team of their own.</summary>
    private byte? FreeTeam
    {
        get
        {
            for (byte team = 0; team < MaxPlayers; team++)
            {
                if (Fighters.Values.All(fighter => fighter.Team != team))
                    return team;
            }

            return null;
        }
    }

    /// <summary>True if a hero can take part in the free fight of a stage, which depends on the arena league.</summary>
    public static bool IsOpenTo(Hero hero, KQ_StageData stage) =>
        !MeleeRules.IsOpen(hero.Service) && MeleeRewards.StageOf(hero) == stage.a_iID;

    public override bool HasPlaceFor(RoomJoinRequest joinRequest) =>
        !IsOver && (Fighters.ContainsKey(joinRequest.Account) || FreeTeam != null);

    /// <summary>
    /// Players who come back after the end go to the room in which they have fought, because only this room can show
    /// them the result.
    /// </summary>
    public override RoomKey ChooseRoom(RoomJoinRequest joinRequest) =>
        IsOver && joinRequest.IsReconnect ? Room.Key : base.ChooseRoom(joinRequest);

    /// <summary>
    /// Refuses players of other leagues, and players who come back after the end. Their clients can show the result
    /// without the room.
    /// </summary>
    public override LoginResult CheckEntry(RoomJoinRequest joinRequest)
    {
        var hero = Hero.FindCurrent(Service, joinRequest.Account);
        bool canEnter = hero != null && IsOpenTo(hero, Stage!) && HasPlaceFor(joinRequest);
        if (canEnter)
            return LoginResult.Accepted;

        return joinRequest.IsReconnect ? LoginResult.Over : LoginResult.Unknown;
    }

    public override byte ChooseTeam(RoomJoinRequest joinRequest) =>
        Fighters.GetValueOrDefault(joinRequest.Account)?.Team ?? FreeTeam!.Value;

    public override void OnOpened()
    {
        round = Service
            .Timetable.GetRow(FieldHours.FreeFightName, nameof(KQ_FreeFightStatusType.start))
            .CurrentOrNextOccurrenceAt(Service.Now);
        ScheduleBuffs();
    }

    /// <summary>
    /// Gives the player a score. If they still have a place in another free fight, because the game has crashed there,
    /// they lose it: each player can only be paid for one score.
    /// </summary>
    public override void OnJoined(RoomMember member)
    {
        foreach (var otherFight in Service.RoomServer.GetRooms<FreeFightRules>())
        {
            if (otherFight != this)
                otherFight.Fighters.Remove(member.Account);
        }

        ScoreOf(Fighters[member.Account]).Hero = Hero.FindCurrent(Service, member.Account)!.Serial;
        UpdateBots();
    }

    public override void OnLeft(RoomMember member) => UpdateBots();

    /// <summary>
    /// Sends all scores to everybody shortly after a player has entered. The new client counts no hits on heroes that
    /// it does not know yet, so it would otherwise show other scores.
    /// </summary>
    public override void OnReady(RoomMember member)
    {
        SendCardNotice(member);
        Room.After(TimeForIntroductions, () =>
        {
            foreach (var fighter in PresentFighters)
                Room.Send(new CS_BROADCASTING(CreateScoreRecord(fighter.Id)).ToPacket());
            SendMissedBuff(member.Fighter);
        });
    }

    /// <summary>
    /// Replaces the scores in a record, which a client sends to all others, by those that the room has counted.
    /// </summary>
    public override bool TryPrepareRelay(RoomMember sender, CC_RECORD record) =>
        record switch
        {
            CC_ENTER introduction => PrepareIntroduction(introduction, sender.Account),
            CC_FREE_FIGHT_DATA scoreRecord => TryPrepareScore(scoreRecord),
            _ => true,
        };

    private bool PrepareIntroduction(CC_ENTER introduction, long account)
    {
        var fighter = Fighters[introduction.m_lUnitID];
        var score = ScoreOf(fighter);
        introduction.m_iKillCount = score.Kills;

        bool isNewBot = fighter.IsBot && score.Introduction == null;
        if (isNewBot)
        {
            int healthPercent = HasNoMeleePoints(account) ? FirstBotHealth : BotHealth;
            fighter.SetHealth((int)(fighter.MaxHealth * 0.01 * healthPercent), fighter.MaxHealth);
            introduction.m_vDATA.m_iHP = fighter.Health;
        }

        score.Introduction = introduction;
        return true;
    }

    private bool HasNoMeleePoints(long account)
    {
        var hero = Hero.FindById(Service, ScoreOf(Fighters[account]).Hero);
        return hero != null && MercenaryRecord.Load(hero).MeleePoints == 0;
    }

    private bool TryPrepareScore(CC_FREE_FIGHT_DATA scoreRecord)
    {
        if (!float.IsFinite(scoreRecord.m_fFreeFightPoint))
            return false;

        // A client sends a streak of 0 just before a revival that ends the streak.
        var fighter = Fighters[scoreRecord.m_lUnitID];
        if (scoreRecord.m_iContinuityKILL == 0 && fighter.IsDead)
            ScoreOf(fighter).Streak = 0;
        FillScore(scoreRecord);
        return true;
    }

    /// <summary>
    /// Refuses actions after the end, and actions on anything but a hero of this fight. Also refuses hits on the
    /// attacker's own hero, and hits with an impossible attack rate, because the points depend on it.
    /// </summary>
    public override bool IsActionAllowed(RoomMember sender, CS_DEFEND_REQ request)
    {
        bool isTargetHero = request.m_btTargetTYPE == (byte)KQ_UnitType.Char;
        var target = Fighters.GetValueOrDefault(request.m_lTargetID);
        if (IsOver || !isTargetHero || target == null)
            return false;

        bool isHitByHero =
            request.m_btAction == KQ_DefendAction.Damage && request.m_btAttackTYPE == (byte)KQ_UnitType.Char;
        if (!isHitByHero)
            return true;

        bool isOwnHero = request.m_lAttackHost == target.Id;
        bool isPossibleRate = request.m_fFreeFightAttackRate is >= 0 and <= MaxAttackRate;
        return !isOwnHero && isPossibleRate;
    }

    public override void OnRevived(Fighter hero) => ScoreOf(hero).CountRevival();

    /// <summary>
    /// Adds the points of a hit to the attacker's score, and then those of the kill if the target has died. Clients add
    /// them in the same order. Another order could round the sum differently.
    /// </summary>
    public override void OnHit(Fighter target, Fighter? attacker, CS_DEFEND_REQ hit)
    {
        if (attacker == null)
            return;

        // Players can also fight before the start. Then only their kills are counted.
        var score = ScoreOf(attacker);
        if (target.IsDead)
            score.Kills++;
        if (!IsScoring)
            return;

        float bonusPercent = Service.Clock.Elapsed < score.BonusEnd ? score.BonusPercent : 0;

        // Clients also give points for a hit that does no damage.
        if (hit is { m_iDamage: >= 0, m_fFreeFightAttackRate: > 0 })
            score.AddHit(hit.m_fFreeFightAttackRate, bonusPercent);
        if (target.IsDead)
            score.AddKill(bonusPercent);
    }

    /// <summary>
    /// Refuses the start of a free fight while it is closed or for heroes of other leagues, and the start of the normal
    /// field while a free fight takes place.
    /// </summary>
    [EventListener]
    internal static void RefuseStartWhenClosed(StageStarting starting)
    {
        var type = starting.Stage.a_eType;
        bool isMeleeOpen = MeleeRules.IsOpen(starting.Hero.Service);
        var closedType = isMeleeOpen ? KQ_StageType.freefight : KQ_StageType.melee;
        Refusal.ThrowUnless(type != closedType, KQ_AccountCtrl.StageClosed);
        if (type == KQ_StageType.freefight)
            Refusal.ThrowUnless(IsOpenTo(starting.Hero, starting.Stage));
    }

    /// <summary>Lets a fighter keep the streak, because the player has paid for the revival.</summary>
    [EventListener]
    internal static void OnRevivalPaid(RevivalPaid paid)
    {
        foreach (var fight in paid.Service.RoomServer.GetRooms<FreeFightRules>())
        {
            if (fight.Stage!.a_iID != paid.Stage.a_iID)
                continue;

            var fighter = fight.Fighters.GetValueOrDefault(paid.Account);
            if (fighter is { IsDead: true })
                fight.ScoreOf(fighter).HasPaidRevival = true;
        }
    }

    [EventListener]
    internal static void OnRoundEnded(RoundEnded ended)
    {
        if (ended.Name != FieldHours.FreeFightName)
            return;

        foreach (var fight in ended.Service.RoomServer.GetRooms<FreeFightRules>())
        {
            if (!fight.IsOver)
                fight.End();
        }
    }

    /// <summary>
    /// Ends the round: sends the final scores to all clients, stores the rewards of all players, and disconnects those
    /// who don't leave in time.
    /// </summary>
    private void End()
    {
        // Clients can only list the scores of heroes that they know. So first introduce those of disconnected players,
        // whom they may not know.
        var introductions = CompleteIntroductions();
        IntroduceDisconnectedFighters(introductions);

        var scoreRecords = Fighters.Keys.Select(CreateScoreRecord).ToList();
        foreach (var record in scoreRecords)
            Room.Send(new CS_BROADCASTING(record));

        // Players who come back later may know none of the heroes, so they get all introductions.
        resultRecords = [.. introductions, .. scoreRecords];
        StoreRewards();
        Room.After(MeleeRules.TimeToLeave, () => MeleeRules.DisconnectAll(Room));
    }

    /// <summary>
    /// Introduces the fighters again whose players are disconnected. Clients list all fighters in the result, and may
    /// not know these.
    /// </summary>
    private void IntroduceDisconnectedFighters(List<CC_ENTER> introductions)
    {
        foreach (var introduction in introductions)
        {
            bool isConnected = Room.FindMember(Fighters[introduction.m_lUnitID].Owner) != null;
            if (!isConnected)
                Room.Send(new CS_BROADCASTING(introduction));
        }
    }

    /// <summary>
    /// Updates and returns the introduction of each fighter: the record with which a client has described its hero to
    /// the others.
    /// </summary>
    private List<CC_ENTER> CompleteIntroductions()
    {
        List<CC_ENTER> introductions = [];
        foreach (var fighter in Fighters.Values)
        {
            var introduction = ScoreOf(fighter).Introduction;
            if (introduction == null)
                continue;

            // The receivers must not introduce their own heroes in return.
            introduction.m_bReply = false;

            // The hero must not repeat what it did when it was introduced.
            introduction.m_vTRIGGERs = [];
            introduction.m_vACTIONs = [];

            introduction.m_iKillCount = ScoreOf(fighter).Kills;
            introductions.Add(introduction);
        }

        return introductions;
    }

    /// <summary>
    /// Stores the reward of each player for the hero with whom they have fought, even if they play another one by now.
    /// This includes players who have lost the connection and could still come back.
    /// </summary>
    private void StoreRewards()
    {
        foreach (var fighter in Fighters.Values.Where(fighter => !fighter.IsBot))
        {
            var score = ScoreOf(fighter);
            var hero = Hero.FindById(Service, score.Hero);
            if (hero != null)
                MeleeRewards.StoreGrade(hero, (int)score.Points);
        }
    }

    /// <summary>
    /// Adds a bot for each player while there are few players, and removes all bots when there are enough. The player's
    /// client plays the bot's hero.
    /// </summary>
    private void UpdateBots()
    {
        if (IsOver)
            return;

        var bots = Fighters.Values.Where(fighter => fighter.IsBot).ToList();
        if (Room.Party.Count >= PlayersWithoutBots)
        {
            foreach (var bot in bots)
                Room.Fight.RemoveBot(bot.Id);
            return;
        }

        foreach (var member in Room.Members)
        {
            bool hasBot = bots.Exists(bot => bot.Owner == member.Account);
            if (!hasBot && FreeTeam is { } team)
                Room.Fight.AddBot(member, CreateBotId(), team);
        }
    }

    private long CreateBotId()
    {
        while (true)
        {
            long id = FirstBotId + createdBots % BotIdCount;
            createdBots++;
            bool isTaken = Fighters.ContainsKey(id) || Account.FindById(Service.Db, id) != null;
            if (!isTaken)
                return id;
        }
    }

    /// <summary>Returns the score of a fighter, which begins with 0 points.</summary>
    private Score ScoreOf(Fighter fighter)
    {
        if (!scores.TryGetValue(fighter, out var score))
        {
            score = new Score();
            scores[fighter] = score;
        }

        return score;
    }

    private CC_FREE_FIGHT_DATA CreateScoreRecord(long fighterId)
    {
        var record = new CC_FREE_FIGHT_DATA { m_lUnitID = fighterId };
        FillScore(record);
        return record;
    }

    private void FillScore(CC_FREE_FIGHT_DATA record)
    {
        var score = ScoreOf(Fighters[record.m_lUnitID]);
        record.m_fFreeFightPoint = score.Points;
        record.m_iAttackCount = score.Hits;
        record.m_iContinuityKILL = score.Streak;
        record.m_iBestContinuityKILL = score.BestStreak;
    }

    private sealed class Score
    {
        /// <summary>Serial of the hero with whom the player fights.</summary>
        public long Hero;
        public float Points;
        public int Hits;
        public int Kills;

        /// <summary>Number of kills since the last revival that was not paid for.</summary>
        public int Streak;
        public int BestStreak;

        /// <summary>True if the player has paid for the next revival, which then does not end the streak.</summary>
        public bool HasPaidRevival;

        public void AddHit(float attackRate, float bonusPercent)
        {
            Points += FreeFightPoints.OfHit(attackRate, bonusPercent);
            Hits++;
        }

        /// <summary>Adds a kill to the streak, and its points, which grow with the streak.</summary>
        public void AddKill(float bonusPercent)
        {
            Streak++;
            BestStreak = Math.Max(BestStreak, Streak);
            Points += FreeFightPoints.OfKill(Streak, bonusPercent);
        }

        /// <summary>Ends the streak, unless the player has paid to keep it.</summary>
        public void CountRevival()
        {
            if (!HasPaidRevival)
                Streak = 0;
            HasPaidRevival = false;
        }

        /// <summary>
        /// The last description of the fighter that the client has sent, or null if there is none yet.
        /// </summary>
        public CC_ENTER? Introduction;

        /// <summary>By how many per cent a buff raises the points until <see cref="BonusEnd"/>.</summary>
        public float BonusPercent;
        public TimeSpan BonusEnd;

        /// <summary>A buff that the fighter has got while the player was disconnected.</summary>
        public (int Buff, TimeSpan End) MissedBuff;
    }
}
