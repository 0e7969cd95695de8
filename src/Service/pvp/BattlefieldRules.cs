using static Orvane.Game.KQ_BattleStatusType;

namespace Orvane.Service;

/// <summary>
/// The battlefield, on which two teams fight over one boss. Hits of the one team raise the boss's health, and hits of
/// the other lower it. The boss starts with half of its health.
/// </summary>
[RulesFor(KQ_StageType.battlefield, IsOpenField = true)]
internal sealed partial class BattlefieldRules : RoomRules
{
    private const int MaxTeamSize = KQ_Constant.m_iBattlefieldTeamMaximum;
    private const int SpawnGroupOfBoss = 3;

    // What each rewarded player gets for a boss. On average, every fifth boss also gives a ticket.
    private const int Fame = 40;
    private const int Halcons = 15;
    private const int BossesPerTicket = 5;

    // All times are on the service's clock.
    private TimeSpan openingTime;
    private TimeSpan? firstVictoryTime;

    /// <summary>True from the time when a boss may appear until its fight is decided.</summary>
    private bool isBossFightOn;

    public override int MaxPlayers => 2 * MaxTeamSize;

    public override bool HasTeams => true;

    public override bool AllowsInvitations => true;

    public override int MaxFuryMultiplier => 5;

    /// <summary>
    /// Seconds since the opening, from which clients work out the fury. Fury stops growing when the first boss dies.
    /// From then on, this is that time as a negative number, so that players who come later have the same fury.
    /// </summary>
    public int FuryAge
    {
        get
        {
            if (firstVictoryTime == null)
                return SecondsAfterOpening(Service.Clock.Elapsed);

            return Math.Min(-1, -SecondsAfterOpening(firstVictoryTime.Value));
        }
    }

    private KQ_BattleStatusType Status => FieldHours.GetBattlefieldStatus(Service);

    /// <summary>True while players can fight, also in the extra time for the last boss.</summary>
    private bool IsOpen => Status is start or addition;

    protected override int[] DueSpawnGroups =>
        isBossFightOn && LivingBoss == null && Status == start ? [SpawnGroupOfBoss] : [];

    public override RoomKey ChooseRoom(RoomJoinRequest joinRequest) =>
        joinRequest.IsReconnect ? Room.Key : base.ChooseRoom(joinRequest);

    public override bool CanHeroEnter(Hero hero) =>
        base.CanHeroEnter(hero) && KQ_BattleFieldDefine.Takes(Stage!, hero.Record);

    /// <summary>
    /// Players can enter while the battlefield is open, unless their team has expelled them. Players who come back
    /// after a lost connection need a free place in their former team.
    /// </summary>
    public override LoginResult CheckEntry(RoomJoinRequest joinRequest)
    {
        if (IsExpelled(joinRequest.Account))
            return LoginResult.Kicked;

        // Players who come back can also enter after the fight, to collect their drops.
        if (joinRequest.IsReconnect)
        {
            var formerFighter = Room.Fight.Heroes.GetValueOrDefault(joinRequest.Account);
            bool canReturn =
                formerFighter != null && Room.HasPlaceInTeam(formerFighter.Team, MaxTeamSize, joinRequest.Account);

            // For "Over", the client shows the player's result.
            return canReturn ? LoginResult.Accepted : LoginResult.Over;
        }

        // For "Unknown", the client says that the stage is closed.
        if (!IsOpen || !IsUnlockedFor(joinRequest.Account))
            return LoginResult.Unknown;

        return base.CheckEntry(joinRequest);
    }

    /// <summary>
    /// Puts an invited player into the team of the host, if it has a free place. All others go to the smaller team.
    /// </summary>
    public override byte ChooseTeam(RoomJoinRequest joinRequest)
    {
        var host = Room.Party.Find(fighter => Invitations.WasSent(Service, fighter.Id, joinRequest.Account));
        if (host != null && HasFreePlace(host.Team))
            return host.Team;

        byte[] teams = [HeroTeam, RivalTeam];
        return teams.MinBy(team => (!HasFreePlace(team), Room.CountPlayers(team)));
    }

    public override bool IsTugOfWar(int spawnId) => IsBoss(spawnId);

    public override void OnOpened()
    {
        openingTime = Service.Clock.Elapsed;
        CallBoss();
    }

    /// <summary>
    /// Sends the damage that each player has dealt to the present boss. Without a boss there is nothing to send,
    /// because the shares start again with the next one.
    /// </summary>
    public override void OnReady(RoomMember member)
    {
        if (LivingBoss != null)
            base.OnReady(member);
    }

    public override void OnLeft(RoomMember member) => CloseAnsweredVotes();

    /// <summary>Rewards the winners of a boss, and calls the next one after a pause.</summary>
    public override void OnKilled(Fighter victim, Fighter? killer)
    {
        if (!IsBoss(victim) || !isBossFightOn)
            return;

        firstVictoryTime ??= Service.Clock.Elapsed;
        DecideBossFight(victim);
        Room.After(TimeSpan.FromSeconds(KQ_BattleFieldData.SecondsBetweenBosses), CallBoss);
    }

    /// <summary>
    /// Drops malformed tables of contributions, whose lists of players and damage have different lengths.
    /// </summary>
    public override bool TryPrepareRelay(RoomMember sender, CC_RECORD record) =>
        record is not CC_BATTLEFIELDINFO table || table.m_lstUserID.Count == table.m_iDamage.Count;

    [EventListener]
    internal static void RefuseStartWhenClosed(StageStarting starting)
    {
        if (starting.Stage.a_eType != KQ_StageType.battlefield)
            return;

        bool isOpen = FieldHours.GetBattlefieldStatus(starting.Call.Service) is start or addition;
        Refusal.ThrowUnless(isOpen, KQ_AccountCtrl.StageClosed);
    }

    /// <summary>Ends the fights over all bosses when the extra time is over.</summary>
    [EventListener]
    internal static void OnPhaseBegan(PhaseBegan began)
    {
        if (began.Occurrence.Row.Name != FieldHours.BattlefieldName)
            return;

        foreach (var battlefield in began.Service.RoomServer.GetRooms<BattlefieldRules>())
        {
            if (battlefield.Status == reward)
                battlefield.EndBossFight();
        }
    }

    /// <summary>
    /// Closes all battlefields when their opening hours end, and mails the drops that players have not collected.
    /// </summary>
    [EventListener]
    internal static void OnRoundEnded(RoundEnded ended)
    {
        if (ended.Name != FieldHours.BattlefieldName)
            return;

        foreach (var battlefield in ended.Service.RoomServer.GetRooms<BattlefieldRules>())
        {
            battlefield.EndBossFight();

            // Players must still be in the room when FieldHours tells them that the time is up. It does so right after
            // this event, so the room closes a moment later.
            battlefield.Room.After(TimeSpan.Zero, battlefield.CloseRoom);
        }

        DropStore.Close(ended.Service, KQ_StageType.battlefield);
    }

    /// <summary>
    /// Disconnects a player for good. The client leaves the stage when it gets a refused login, so this is sent first.
    /// </summary>
    private static void Disconnect(RoomMember member, LoginResult reason)
    {
        member.Connection.Send(new CS_LOGIN_ACK { nResult = (int)reason });
        member.Connection.Close(atOnce: false, forGood: true);
    }

    private bool IsUnlockedFor(long account)
    {
        if (Stage!.a_vRequired == null)
            return true;

        var hero = Hero.FindCurrent(Service, account);
        return hero != null && base.CanHeroEnter(hero);
    }

    private int SecondsAfterOpening(TimeSpan time) => (int)(time - openingTime).TotalSeconds;

    private bool HasFreePlace(byte team) => Room.SizeOfTeam(team) < MaxTeamSize;

    /// <summary>
    /// Lets the next boss appear, but not in the extra time. In that time, players can only finish the fight over the
    /// last boss.
    /// </summary>
    private void CallBoss()
    {
        isBossFightOn = Status == start;
        RequestDueSpawns();
    }

    /// <summary>Ends the fight over a living boss because the time is up. The team that is ahead wins it.</summary>
    private void EndBossFight()
    {
        var boss = LivingBoss;
        if (isBossFightOn && boss != null)
        {
            DecideBossFight(boss);
            boss.Kill();
        }

        isBossFightOn = false;
    }

    private void CloseRoom()
    {
        isBossFightOn = false;
        foreach (var member in Room.Members.ToList())
            Disconnect(member, LoginResult.Over);
        Room.Server.CloseRoom(Room);
    }

    /// <summary>
    /// Ends the fight over a boss, and rewards the players of the winning team who have done enough for it. Hits of
    /// one team raise the boss's health, and hits of the other lower it. The side of the bar on which the health is now
    /// decides who wins. With exactly half of the health, nobody wins.
    /// </summary>
    private void DecideBossFight(Fighter boss)
    {
        isBossFightOn = false;
        double halfHealth = boss.MaxHealth / 2.0;
        bool isDraw = boss.Health == halfHealth;
        if (isDraw)
            return;

        const byte raisingTeam = RivalTeam;
        const byte loweringTeam = HeroTeam;
        byte winningTeam = boss.Health > halfHealth ? raisingTeam : loweringTeam;
        foreach (long account in GetRewardedPlayers(boss))
        {
            var fighter = Room.Fight.Heroes.GetValueOrDefault(account);
            if (fighter != null && fighter.Team == winningTeam)
                Reward(account);
        }
    }

    private void Reward(long account)
    {
        float factor = KQ_FormulaData.GetBattlefieldDiffcultyBtRate(Stage!.a_eDifficulty);
        CountForMissions(account, KQ_MissionConditionType.battlefield_item_acquisition);
        AddDrop(account, KQ_ResourceType.fame, Fame * factor);
        AddDrop(account, Prize.DrawHalcon(), Halcons * factor);
        if (LocalRandom.Range(0, BossesPerTicket) == 0)
            AddDrop(account, KQ_ResourceType.ticket_B, 1, isNotable: true);
    }
}
