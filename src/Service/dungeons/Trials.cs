namespace Orvane.Service;

/// <summary>The opening hours of the trials, and the one boss that each world has at a time.</summary>
internal sealed class Trials(RoomServer rooms)
{
    public const int BossGroup = 3;

    public static readonly TimeSpan BossLife = TimeSpan.FromMinutes(10);

    private const string Name = "trial";

    private static readonly TimeSpan FirstBoss = TimeSpan.FromSeconds(60);
    private static readonly TimeSpan BetweenBosses = TimeSpan.FromMinutes(3);

    private readonly Dictionary<int, GroupKey> bosses = [];
    private readonly Dictionary<int, ClockTimer> timers = [];
    private readonly Dictionary<int, int> turns = [];

    /// <summary>Without a timetable there are no hours to keep.</summary>
    public static bool IsOpen(LocalService service) =>
        !service.Setup.Timetable || service.Timetable.PhaseOf<KQ_BattleStatusType>(Name) == KQ_BattleStatusType.start;

    public bool HasBoss(GroupKey room) => bosses.TryGetValue(room.World, out var place) && place == room;

    public void EndTurn(int world)
    {
        if (Remove(world))
            Next(world, BetweenBosses, Appear);
    }

    [On]
    internal static void Guard(StageStarting start) =>
        Refusal.Unless(start.Stage.a_eType != KQ_StageType.subjugate || IsOpen(start.Call.Service), KQ_AccountCtrl.StageClosed);

    [On]
    internal static void Begin(PhaseBegan began)
    {
        var (service, row) = (began.Service, began.Occurrence.Row);
        if (row.Name != Name)
            return;
        service.Rooms.TellEachPlayer(Status(service));
        for (int world = 1; world <= LocalService.WorldCount && IsOpen(service); world++)
            service.Rooms.Trials.Next(world, FirstBoss, service.Rooms.Trials.Appear);
    }

    [On]
    internal static void End(PhaseEnded ended)
    {
        var (service, rooms) = (ended.Service, ended.Service.Rooms);
        if (ended.Occurrence.Row.Name != Name)
            return;
        if (ended.Occurrence.Row.Phase != nameof(KQ_BattleStatusType.start))
        {
            rooms.TellEachPlayer(Status(service));
            return;
        }

        for (int world = 1; world <= LocalService.WorldCount; world++)
            rooms.Trials.Remove(world);
        rooms.TellEachPlayer(new CS_CONQUESTSTATUS_ACK { btStatus = (byte)KQ_BattleStatusType.normal });
        rooms.Of<TrialRules>().ForEach(trial => trial.Room.Send(new CS_THEEND_ACK()));
        DropStore.Close(service, KQ_StageType.subjugate);
    }

    [On]
    internal static void Greet(MemberJoined joined)
    {
        var (member, service) = (joined.Member, joined.Member.Service);
        if (member.Group.Key.Type != GROUP_TYPE.GAME_ROOM || !service.Setup.Timetable)
            return;
        member.Connection.Send(Status(service));
        bool isAbroad = service.Rooms.Trials.bosses.TryGetValue(member.Pass.World, out var place);
        member.Connection.Send(Notice(place, isAbroad));
    }

    /// <summary>A map is named by its easiest stage, and counted with all its difficulties.</summary>
    [Receives]
    internal static void Count(Member sender, CS_CONQUESTPLAYER_REQ request) => sender.Connection.Send(new CS_CONQUESTPLAYER_ACK
    {
        iMapID = request.iMapID,
        iCount = sender.Server.Of<TrialRules>()
            .Where(trial => trial.Room.Key.World == sender.Pass.World)
            .Where(trial => trial.Stage!.a_strNameKey == StageRun.RowOf(request.iMapID)?.a_strNameKey)
            .Sum(trial => trial.Room.Party.Count),
    });

    private static CS_CONQUESTSTATUS_ACK Status(LocalService service) => new()
    {
        btStatus = (byte)service.Timetable.PhaseOf<KQ_BattleStatusType>(Name),
        iSecond = (int)(service.Timetable.Running.FirstOrDefault(one => one.Row.Name == Name)?.End - service.Now ?? default).TotalSeconds,
    };

    private static CS_BOSSSPAWN_ACK Notice(GroupKey place, bool appears) =>
        new() { iMapID = place.Map, iChannel = place.Id, btAction = (byte)(appears ? 1 : 0), nSpawnID = BossGroup };

    private void Next(int world, TimeSpan delay, Action<int> work)
    {
        timers.GetValueOrDefault(world)?.Cancel();
        timers[world] = rooms.Service.Clock.After(delay, () => work(world));
    }

    private void Appear(int world)
    {
        var fullest = rooms.Of<TrialRules>().Where(trial => trial.Room.Key.World == world && trial.Room.Party.Count > 0)
            .MaxBy(trial => trial.Room.Turnout());
        bosses[world] = fullest?.Room.Key ?? NextEasyMap(world);
        Tell(world, Notice(bosses[world], appears: true));
        fullest?.BringDue();
        Next(world, BossLife, EndTurn);
    }

    private GroupKey NextEasyMap(int world)
    {
        var maps = KQ_GlobalChartMGR.a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage)
            .Where(stage => stage is { a_eType: KQ_StageType.subjugate, a_eDifficulty: KQ_Difficulty.easy })
            .ToList();
        int turn = turns[world] = turns.GetValueOrDefault(world, -1) + 1;
        return new GroupKey(world, GROUP_TYPE.GAME_ROOM, maps[turn % maps.Count].a_iID, 1);
    }

    private bool Remove(int world)
    {
        timers.GetValueOrDefault(world)?.Cancel();
        if (!bosses.Remove(world, out var place))
            return false;
        (rooms.Find(place)?.Rules as TrialRules)?.EndBoss();
        Tell(world, Notice(place, appears: false));
        return true;
    }

    private void Tell(int world, CS_MESSAGE message)
    {
        foreach (var member in rooms.Players.Where(member => member.Pass.World == world))
            member.Connection.Send(message);
    }
}
