using static Orvane.Game.KQ_BattleStatusType;

namespace Orvane.Service;

/// <summary>Two teams pull at one boss: team 0 its life up, team 1 down.</summary>
[RulesFor(KQ_StageType.battlefield, IsOpenField = true)]
internal sealed partial class BattlefieldRules : RoomRules
{
    private const int BossGroup = 3;
    private const int BossesATicket = 5;
    private const int Fame = 40;
    private const int Stones = 15;

    private TimeSpan openedAt;
    private TimeSpan? furyEnded;
    private bool isBossCalled;

    public override int MaxPlayers => 2 * KQ_Constant.m_iBattlefieldTeamMaximum;

    public override bool HasTeams => true;

    public override bool AllowsInvitations => true;

    public override int MaxFuryMultiplier => 5;

    /// <summary>
    /// In seconds, for the furies, which stop as the first boss falls. From then on it is that moment's, and below 0:
    /// whoever comes later strikes as hard as those who were there.
    /// </summary>
    public int FuryAge => furyEnded is { } end ? Math.Min(-1, -SecondsAt(end)) : SecondsAt(Service.Clock.Elapsed);

    private KQ_BattleStatusType Status => FieldHours.Battlefield(Service);

    protected override int[] DueSpawnGroups => isBossCalled && Boss == null && Status == start ? [BossGroup] : [];

    public override RoomKey ChooseRoom(RoomJoinRequest joinRequest) =>
        joinRequest.IsReconnect ? Room.Key : base.ChooseRoom(joinRequest);

    public override bool CanHeroEnter(Hero hero) =>
        base.CanHeroEnter(hero) && KQ_BattleFieldDefine.Takes(Stage!, hero.Record);

    public override LoginResult Admit(RoomJoinRequest joinRequest)
    {
        if (IsExpelled(joinRequest.Account))
            return LoginResult.Kicked;
        if (joinRequest.IsReconnect)
        {
            return
                Room.Fight.Heroes.TryGetValue(joinRequest.Account, out var own)
                && Room.HasPlaceInTeam(own.Team, KQ_Constant.m_iBattlefieldTeamMaximum, joinRequest.Account)
                ? LoginResult.Accepted
                : LoginResult.Over;
        }

        bool isUnlocked =
            Stage!.a_vRequired == null
            || (Hero.FindCurrent(Service, joinRequest.Account) is { } hero && base.CanHeroEnter(hero));
        return Status is start or addition && isUnlocked ? base.Admit(joinRequest) : LoginResult.Unknown;
    }

    /// <summary>Whoever was asked to come fights beside his host, as long as that side has a place.</summary>
    public override byte TeamOf(RoomJoinRequest joinRequest) =>
        Room.Party.Find(one => Invitations.WasSent(Service, one.Id, joinRequest.Account)) is { } host
        && HasPlace(host.Team)
            ? host.Team
            : new[] { Heroes, Rivals }.MinBy(team => (!HasPlace(team), Room.CountPlayers(team)));

    public override bool IsTugOfWar(int spawnId) => IsBoss(spawnId);

    public override void OnOpened()
    {
        openedAt = Service.Clock.Elapsed;
        CallBoss();
    }

    /// <summary>With a boss's fall all shares are 0 again.</summary>
    public override void Ready(RoomMember member)
    {
        if (Boss != null)
            base.Ready(member);
    }

    public override void OnLeft(RoomMember member) => CountBallots();

    public override void OnKilled(Fighter victim, Fighter? killer)
    {
        if (!IsBoss(victim) || !isBossCalled)
            return;
        furyEnded ??= Service.Clock.Elapsed;
        Decide(victim);
        Room.After(TimeSpan.FromSeconds(KQ_BattleFieldData.SecondsBetweenBosses), CallBoss);
    }

    /// <summary>A table of contributions whose lists do not match is nobody's count.</summary>
    public override bool TryPrepareRelay(RoomMember sender, CC_RECORD record) =>
        record is not CC_BATTLEFIELDINFO table || table.m_lstUserID.Count == table.m_iDamage.Count;

    [EventListener]
    internal static void Guard(StageStarting starting) =>
        Refusal.ThrowUnless(
            starting.Stage.a_eType != KQ_StageType.battlefield
                || FieldHours.Battlefield(starting.Call.Service) is start or addition,
            KQ_AccountCtrl.StageClosed
        );

    [EventListener]
    internal static void Begin(PhaseBegan began)
    {
        if (began.Occurrence.Row.Name != FieldHours.BattlefieldName)
            return;
        began
            .Service.RoomServer.GetRooms<BattlefieldRules>()
            .FindAll(field => field.Status == reward)
            .ForEach(field => field.Settle());
    }

    [EventListener]
    internal static void End(RoundEnded ended)
    {
        if (ended.Name != FieldHours.BattlefieldName)
            return;
        foreach (var field in ended.Service.RoomServer.GetRooms<BattlefieldRules>())
        {
            field.Settle();

            // Not at once: the players are yet to be told that the battlefield has closed.
            field.Room.After(TimeSpan.Zero, field.Disband);
        }

        DropStore.Close(ended.Service, KQ_StageType.battlefield);
    }

    /// <summary>The refusal is what shows a client the way out; it would get the same on coming back.</summary>
    private static void Dismiss(RoomMember member, LoginResult why)
    {
        member.Connection.Send(new CS_LOGIN_ACK { nResult = (int)why });
        member.Connection.Close(atOnce: false, forGood: true);
    }

    private int SecondsAt(TimeSpan time) => (int)(time - openedAt).TotalSeconds;

    private bool HasPlace(byte team) => Room.SizeOfTeam(team) < KQ_Constant.m_iBattlefieldTeamMaximum;

    /// <summary>In the extra time the last boss may still be fought over, but none comes after it.</summary>
    private void CallBoss()
    {
        isBossCalled = Status == start;
        RequestDueSpawns();
    }

    /// <summary>The time is up: a boss that still stands goes to the side that leads.</summary>
    private void Settle()
    {
        if (isBossCalled && Boss is { } boss)
        {
            Decide(boss);
            boss.End();
        }

        isBossCalled = false;
    }

    private void Disband()
    {
        isBossCalled = false;
        Room.Members.ToList().ForEach(member => Dismiss(member, LoginResult.Over));
        Room.Server.Forget(Room);
    }

    private void Decide(Fighter boss)
    {
        isBossCalled = false;
        int lead = boss.Health.CompareTo(boss.MaxHealth - boss.Health);
        float factor = KQ_FormulaData.GetBattlefieldDiffcultyBtRate(Stage!.a_eDifficulty);
        foreach (
            long winner in GetRewardedPlayers(boss)
                .Where(id => lead != 0 && Room.Fight.Heroes.GetValueOrDefault(id)?.Team == (lead > 0 ? 0 : 1))
        )
        {
            CountForMissions(winner, KQ_MissionConditionType.battlefield_item_acquisition);
            AddDrop(winner, KQ_ResourceType.fame, Fame * factor);
            AddDrop(winner, Prize.DrawHalcon(), Stones * factor);
            if (LocalRandom.Range(0, BossesATicket) == 0)
                AddDrop(winner, KQ_ResourceType.ticket_B, 1, notable: 1);
        }
    }
}
