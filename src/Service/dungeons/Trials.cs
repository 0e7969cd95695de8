namespace Orvane.Service;

/// <summary>
/// Opens and closes the Trial of Valour, and chooses where its boss appears. Each world has one boss at a time.
/// </summary>
internal sealed class Trials(RoomServer rooms)
{
    /// <summary>The spawn group of the boss in each level.</summary>
    public const int BossGroup = 3;

    private const string Name = "trial";

    private static readonly TimeSpan FirstBossDelay = TimeSpan.FromSeconds(60);
    private static readonly TimeSpan BossLifetime = TimeSpan.FromMinutes(10);
    private static readonly TimeSpan ExtensionDuringFight = TimeSpan.FromMinutes(1);
    private static readonly TimeSpan PauseBetweenBosses = TimeSpan.FromMinutes(3);

    // All of these have the world as their key.
    private readonly Dictionary<int, RoomKey> bossRooms = [];
    private readonly Dictionary<int, ClockTimer> timers = [];
    private readonly Dictionary<int, int> emptyMapTurns = [];

    /// <summary>If the service runs without a timetable, the trials are always open.</summary>
    public static bool IsOpen(LocalService service) =>
        !service.Setup.Timetable
        || service.Timetable.CurrentPhaseOf<KQ_BattleStatusType>(Name) == KQ_BattleStatusType.start;

    public bool HasBoss(RoomKey room) => bossRooms.TryGetValue(room.World, out var bossRoom) && bossRoom == room;

    /// <summary>
    /// Removes the boss of a world and lets the next one appear after a pause. Does nothing if there is no boss.
    /// </summary>
    public void EndBoss(int world)
    {
        bool isRemoved = TryRemoveBoss(world);
        if (isRemoved)
            SetTimer(world, PauseBetweenBosses, SpawnBoss);
    }

    [EventListener]
    internal static void RefuseWhenClosed(StageStarting start)
    {
        if (start.Stage.a_eType == KQ_StageType.subjugate)
            Refusal.ThrowUnless(IsOpen(start.Call.Service), KQ_AccountCtrl.StageClosed);
    }

    /// <summary>
    /// Tells all players that the Trial of Valour has opened or entered its next phase. When it opens, the first boss
    /// of each world appears a little later.
    /// </summary>
    [EventListener]
    internal static void OnPhaseBegan(PhaseBegan began)
    {
        if (began.Occurrence.Row.Name != Name)
            return;

        var service = began.Service;
        service.RoomServer.SendToEachPlayer(CreateStatus(service));

        // The trial is open during a single phase, so this is the moment when it opens.
        if (!IsOpen(service))
            return;

        var trials = service.RoomServer.Trials;
        for (int world = 1; world <= LocalService.WorldCount; world++)
            trials.SetTimer(world, FirstBossDelay, trials.SpawnBoss);
    }

    [EventListener]
    internal static void OnPhaseEnded(PhaseEnded ended)
    {
        if (ended.Occurrence.Row.Name != Name)
            return;

        bool hasClosed = ended.Occurrence.Row.Phase == nameof(KQ_BattleStatusType.start);
        if (hasClosed)
            Close(ended.Service);
        else
            ended.Service.RoomServer.SendToEachPlayer(CreateStatus(ended.Service));
    }

    [EventListener]
    internal static void SendStatusAtLogin(RoomMemberJoined joined)
    {
        var member = joined.Member;
        if (member.Room.Key.Type != GROUP_TYPE.GAME_ROOM || !member.Service.Setup.Timetable)
            return;

        member.Connection.Send(CreateStatus(member.Service));
        bool hasBoss = member.Service.RoomServer.Trials.bossRooms.TryGetValue(member.Pass.World, out var bossRoom);
        member.Connection.Send(CreateBossNotice(bossRoom, appears: hasBoss));
    }

    /// <summary>
    /// Sends how many players of the sender's world are on a map of the Trial of Valour, in all of its channels and
    /// difficulties.
    /// </summary>
    [Receives]
    internal static void SendPlayerCount(RoomMember sender, CS_CONQUESTPLAYER_REQ request)
    {
        // All difficulties of a map have the same name.
        string? mapName = StageRun.FindStageData(request.iMapID)?.a_strNameKey;
        var roomsOfMap = sender
            .Server.GetRooms<TrialRules>()
            .Where(trial => trial.Room.Key.World == sender.Pass.World && trial.Stage!.a_strNameKey == mapName);
        sender.Connection.Send(
            new CS_CONQUESTPLAYER_ACK
            {
                iMapID = request.iMapID,
                iCount = roomsOfMap.Sum(trial => trial.Room.Party.Count),
            }
        );
    }

    private static void Close(LocalService service)
    {
        for (int world = 1; world <= LocalService.WorldCount; world++)
            service.RoomServer.Trials.TryRemoveBoss(world);

        service.RoomServer.SendToEachPlayer(new CS_CONQUESTSTATUS_ACK { btStatus = (byte)KQ_BattleStatusType.normal });
        foreach (var trial in service.RoomServer.GetRooms<TrialRules>())
            trial.Room.Send(new CS_THEEND_ACK());
        DropStore.Close(service, KQ_StageType.subjugate);
    }

    /// <summary>Creates the notice of the running phase, with the seconds until it ends.</summary>
    private static CS_CONQUESTSTATUS_ACK CreateStatus(LocalService service)
    {
        var phase = service.Timetable.Running.FirstOrDefault(running => running.Row.Name == Name);
        var timeLeft = phase == null ? TimeSpan.Zero : phase.End - service.Now;
        return new()
        {
            btStatus = (byte)service.Timetable.CurrentPhaseOf<KQ_BattleStatusType>(Name),
            iSecond = (int)timeLeft.TotalSeconds,
        };
    }

    private static CS_BOSSSPAWN_ACK CreateBossNotice(RoomKey room, bool appears) =>
        new()
        {
            iMapID = room.Map,
            iChannel = room.Id,
            btAction = (byte)(appears ? 1 : 0),
            nSpawnID = BossGroup,
        };

    /// <summary>Sets the one timer of a world, in place of an earlier one.</summary>
    private void SetTimer(int world, TimeSpan delay, Action<int> action)
    {
        timers.GetValueOrDefault(world)?.Cancel();
        timers[world] = rooms.Service.Clock.After(delay, () => action(world));
    }

    /// <summary>Lets the boss of a world appear where most players are, or on an empty map if there are none.</summary>
    private void SpawnBoss(int world)
    {
        var fullestRoom = rooms
            .GetRooms<TrialRules>()
            .Where(trial => trial.Room.Key.World == world && trial.Room.Party.Count > 0)
            .MaxBy(trial => trial.Room.CountPlayers());
        bossRooms[world] = fullestRoom?.Room.Key ?? NextEmptyMap(world);
        SendToWorld(world, CreateBossNotice(bossRooms[world], appears: true));
        fullestRoom?.RequestDueSpawns();
        SetTimer(world, BossLifetime, EndBossUnlessFought);
    }

    /// <summary>Removes the boss of a world when its time is up. While players fight it, it gets more time.</summary>
    private void EndBossUnlessFought(int world)
    {
        if (FindRules(bossRooms[world])?.IsBossFought == true)
            SetTimer(world, ExtensionDuringFight, EndBossUnlessFought);
        else
            EndBoss(world);
    }

    /// <summary>Returns the first channel of the next map in turn, at the easiest difficulty.</summary>
    private RoomKey NextEmptyMap(int world)
    {
        var maps = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage)
            .Where(stage => stage is { a_eType: KQ_StageType.subjugate, a_eDifficulty: KQ_Difficulty.easy })
            .ToList();
        int turn = emptyMapTurns.GetValueOrDefault(world);
        emptyMapTurns[world] = turn + 1;
        return new RoomKey(world, GROUP_TYPE.GAME_ROOM, maps[turn % maps.Count].a_iID, Id: 1);
    }

    /// <summary>
    /// Removes the boss of a world and cancels the world's timer. Returns false if there was no boss.
    /// </summary>
    private bool TryRemoveBoss(int world)
    {
        timers.GetValueOrDefault(world)?.Cancel();
        if (!bossRooms.Remove(world, out var bossRoom))
            return false;

        FindRules(bossRoom)?.RemoveBoss();
        SendToWorld(world, CreateBossNotice(bossRoom, appears: false));
        return true;
    }

    private TrialRules? FindRules(RoomKey room) => rooms.FindRoom(room)?.Rules as TrialRules;

    private void SendToWorld(int world, CS_MESSAGE message)
    {
        foreach (var member in rooms.PlayerSessions.Where(member => member.Pass.World == world))
            member.Connection.Send(message);
    }
}
