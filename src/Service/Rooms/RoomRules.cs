using System.Reflection;

namespace Orvane.Service;

/// <summary>
/// Makes a class the rules of all rooms of a stage type, or of one map that is no stage, such as the town (0).
/// </summary>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true, Inherited = false)]
internal sealed class RulesForAttribute : Attribute
{
    public RulesForAttribute(KQ_StageType type) => Subject = type;

    public RulesForAttribute(int map) => Subject = map;

    public object Subject { get; }

    /// <summary>
    /// Whoever may play there comes by <c>kq_stage_start</c>. Other rooms have calls or guests of their own.
    /// </summary>
    public bool IsOpenField { get; init; }

    /// <summary>All classes that are rules of that sort, by their subject.</summary>
    public static Dictionary<object, Type> ClassesOf<TRules>() =>
        (
            from type in typeof(TRules).Assembly.GetTypes()
            where type.IsSubclassOf(typeof(TRules))
            from mark in type.GetCustomAttributes<RulesForAttribute>()
            select (mark.Subject, type)
        ).ToDictionary();
}

/// <summary>Somebody who wants to come in. There is no login while he only asks where to go.</summary>
internal sealed record RoomJoinRequest(RoomPass Pass, CS_LOGIN_REQ? Login = null)
{
    public long Account => Pass.Account;

    /// <summary>His stage is running: he has only lost the connection.</summary>
    public bool IsReconnect => Login?.bGameStarted == true;
}

/// <summary>
/// What one mode decides about a room: places, teams, timers, spawns, end and pay. Every group has an object of its
/// own, so a mode keeps its state in fields. The questions are also put to rooms that never open; whatever has an
/// effect starts in <see cref="OnOpened"/>. A mode's handler of a message begins with
/// <c>sender.Rules&lt;TheMode&gt;()</c>.
/// </summary>
internal partial class RoomRules
{
    protected const byte Rivals = 0;
    protected const byte Heroes = 1;

    private const int RoomPlaces = 30;
    private const int ChatPlaces = 200;

    private static readonly Dictionary<object, Type> Modes = RulesForAttribute.ClassesOf<RoomRules>();

    private static readonly HashSet<object> OpenFields =
    [
        .. Modes
            .Values.SelectMany(type => type.GetCustomAttributes<RulesForAttribute>())
            .Where(mark => mark.IsOpenField)
            .Select(mark => mark.Subject),
    ];

    public Room Room { get; private set; } = null!;

    /// <summary>None for the town, a waiting room and a chat.</summary>
    public KQ_StageData? Stage { get; private set; }

    public LocalService Service => Room.Server.Service;

    /// <summary>The only accounts that may enter; none for a room that is open to all.</summary>
    public List<long>? AllowedAccounts { get; set; }

    public virtual int MaxPlayers =>
        Room.Key.Type switch
        {
            GROUP_TYPE.GAME_ROOM => RoomPlaces,
            GROUP_TYPE.CHAT_CHANNEL => ChatPlaces,
            _ => int.MaxValue,
        };

    /// <summary>Whether the list of channels counts two teams.</summary>
    public virtual bool HasTeams => false;

    /// <summary>A member may ask a friend to come.</summary>
    public virtual bool AllowsInvitations => false;

    /// <summary>Where a fight can last for too long, every blow grows so many times heavier at most.</summary>
    public virtual int MaxFuryMultiplier => 1;

    /// <summary>
    /// How long the empty room waits for a player who has lost the connection, with all that he has done in it.
    /// </summary>
    public virtual TimeSpan ReconnectTime => TimeSpan.FromHours(Stage == null ? 0 : 1);

    /// <summary>
    /// The fight has been decided. Whoever then comes, or comes back, is told as soon as he has the room's objects, and
    /// his game plays the end that he has missed (<c>StageMode.OnFightOver</c>).
    /// </summary>
    public virtual bool IsOver => false;

    /// <summary>
    /// Tells one who comes back too late to be let in what his game needs to show the end as the others have seen it.
    /// </summary>
    public virtual IEnumerable<CC_RECORD> ResultRecords => [];

    public static bool IsOpenField(KQ_StageData stage) => OpenFields.Contains(stage.a_eType);

    public static RoomRules For(Room room)
    {
        bool isRoom = room.Key.Type == GROUP_TYPE.GAME_ROOM;
        var stage = isRoom ? KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, room.Key.Map) : null;
        var mode = isRoom ? Modes.GetValueOrDefault((object?)stage?.a_eType ?? room.Key.Map) : null;
        var rules = mode == null ? new RoomRules() : (RoomRules)Activator.CreateInstance(mode)!;
        (rules.Room, rules.Stage) = (room, stage);
        return rules;
    }

    /// <summary>Whether the hero could follow an invitation to this room.</summary>
    public virtual bool CanHeroEnter(Hero hero) => StageRecords.HasCleared(hero, Stage?.a_vRequired);

    public virtual bool HasPlaceFor(RoomJoinRequest joinRequest) =>
        (!Room.IsFull || Room.IsInParty(joinRequest.Account))
        && AllowedAccounts?.Contains(joinRequest.Account) != false;

    /// <summary>
    /// Where somebody goes who has asked for this room. Its id is 0 if any will do; his place may be kept in one.
    /// </summary>
    public virtual RoomKey ChooseRoom(RoomJoinRequest joinRequest)
    {
        if (Room.Key.IsChannel && HasPlaceFor(joinRequest))
            return Room.Key;
        var rooms = Room.Server.Rooms.Where(room => room.Key with { Id = Room.Key.Id } == Room.Key);
        return rooms.FirstOrDefault(room => room.IsInParty(joinRequest.Account))?.Key
            ?? Room.Key.FirstChannel(key =>
                Room.Server.Find(key) is not { } other || other.Rules.HasPlaceFor(joinRequest)
            );
    }

    /// <summary>Asked of the chosen room. Anything but 0 is the login's result.</summary>
    public virtual LoginResult Admit(RoomJoinRequest joinRequest) =>
        HasPlaceFor(joinRequest) ? LoginResult.Accepted : LoginResult.Unknown;

    /// <summary>Not asked for one who takes part already: he keeps his team.</summary>
    public virtual byte TeamOf(RoomJoinRequest joinRequest) => Heroes;

    /// <summary>Whether a player may be led to a member of this room by naming him.</summary>
    public virtual bool MayFollow(RoomMember follower, RoomMember leader) => Invitations.IsInvited(follower, leader);

    public virtual void OnOpened() { }

    /// <summary>After the answer to his login.</summary>
    public virtual void OnJoined(RoomMember member) { }

    /// <summary>
    /// He has been sent the room's objects, and plays. Whoever comes later or comes back is told what the others have
    /// done to the bosses without him.
    /// </summary>
    public virtual void Ready(RoomMember member)
    {
        if (SharesInBosses() is { m_lstUserID.Count: > 0 } shares)
            member.Connection.Send(new CS_BROADCASTING(shares).ToPacket());
    }

    public virtual void OnLeft(RoomMember member) { }

    /// <summary>
    /// Pays a player what the room itself has counted for him, and gives the totals. None where his game counts, and
    /// the service only bounds it.
    /// </summary>
    public virtual (long Gold, long Experience)? PayOut(long account) => null;

    /// <summary>
    /// May change a player's record before it is passed on; false drops it. Its ids have been checked.
    /// </summary>
    public virtual bool TryPrepareRelay(RoomMember sender, CC_RECORD record) => true;

    /// <summary>A player has sent that to one other alone, who may be cut off.</summary>
    public virtual void OnPrivateRecord(long target, CC_RECORD record) { }

    /// <summary>Whether a hit, potion or revival that is possible in itself may happen now.</summary>
    public virtual bool IsActionAllowed(RoomMember sender, CS_DEFEND_REQ request) => true;

    /// <summary>Whether two heroes or bots can do each other no harm.</summary>
    public virtual bool AreAllies(Fighter one, Fighter other) => one.Team == other.Team;

    /// <summary>A tug of war starts in the middle of its gauge and ends at either end.</summary>
    public virtual bool IsTugOfWar(int spawnId) => false;

    /// <summary>A hit has been counted. The attacker is none unless it is a hero or a bot.</summary>
    public virtual void OnHit(Fighter target, Fighter? attacker, CS_DEFEND_REQ hit) { }

    /// <summary>
    /// Once for each death that a hit has caused, after the room has been told of that hit. Who fell together is dead
    /// by the first call.
    /// </summary>
    public virtual void OnKilled(Fighter victim, Fighter? killer) { }
}
