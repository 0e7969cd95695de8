using System.Reflection;

namespace Orvane.Service;

/// <summary>A player who wants to enter a room.</summary>
/// <param name="Login">
/// The login to the room. Null if the player is in another room and only asks where to go.
/// </param>
internal sealed record RoomJoinRequest(RoomPass Pass, CS_LOGIN_REQ? Login = null)
{
    public long Account => Pass.Account;

    /// <summary>True if the player is already in the stage, and has only lost the connection.</summary>
    public bool IsReconnect => Login?.bGameStarted == true;
}

/// <summary>
/// Decides everything about a room that depends on the game mode: who may enter, teams, monsters, the end of the fight,
/// and rewards. Each mode has a class that derives from this one and is marked with <see cref="RulesForAttribute"/>.
/// Rooms without a mode, such as chats, use this class itself.
/// <para>
/// Every room has an object of its own, so modes can keep their state in fields. Questions such as
/// <see cref="HasPlaceFor"/> are also asked about rooms that are never opened, so they must change nothing. Timers and
/// other effects start in <see cref="OnOpened"/>. A message handler of a mode begins with
/// <c>sender.GetRules&lt;TheMode&gt;()</c>.
/// </para>
/// </summary>
internal partial class RoomRules
{
    protected const byte RivalTeam = 0;
    protected const byte HeroTeam = 1;

    private const int MaxPlayersOfRoom = 30;
    private const int MaxPlayersOfChat = 200;

    /// <summary>The class of each mode, by the type of its stages, or by a map that is no stage.</summary>
    private static readonly Dictionary<object, Type> Modes = RulesForAttribute.ClassesOf<RoomRules>();

    private static readonly HashSet<object> OpenFields =
    [
        .. Modes
            .Values.SelectMany(type => type.GetCustomAttributes<RulesForAttribute>())
            .Where(mark => mark.IsOpenField)
            .Select(mark => mark.Subject),
    ];

    public Room Room { get; private set; } = null!;

    /// <summary>The stage that is played here. Null for the town, waiting rooms and chats.</summary>
    public KQ_StageData? Stage { get; private set; }

    public LocalService Service => Room.Server.Service;

    /// <summary>The only accounts that may enter, or null if everybody may.</summary>
    public List<long>? AllowedAccounts { get; set; }

    public bool IsOpenToEverybody => AllowedAccounts == null;

    public virtual int MaxPlayers =>
        Room.Key.Type switch
        {
            GROUP_TYPE.GAME_ROOM => MaxPlayersOfRoom,
            GROUP_TYPE.CHAT_CHANNEL => MaxPlayersOfChat,
            _ => int.MaxValue,
        };

    /// <summary>True if the list of channels shows the players of two teams.</summary>
    public virtual bool HasTeams => false;

    /// <summary>True if players may invite others into this room.</summary>
    public virtual bool AllowsInvitations => false;

    /// <summary>
    /// The highest factor by which fury can multiply the damage late in a fight. 1 if the mode has no fury.
    /// </summary>
    public virtual int MaxFuryMultiplier => 1;

    /// <summary>
    /// How long an empty room stays as it is for players who have lost the connection. If it is 0, nobody keeps a
    /// place.
    /// </summary>
    public virtual TimeSpan LongestTimeEmpty => Stage == null ? TimeSpan.Zero : TimeSpan.FromHours(1);

    /// <summary>True if players who lose the connection keep their place for a while.</summary>
    public bool KeepsPlaces => LongestTimeEmpty > TimeSpan.Zero;

    /// <summary>
    /// True when the fight is decided. Players who come, or come back, after that are told so when they have received
    /// the state of the room. Their games then show the end of the fight (<c>StageMode.OnFightOver</c>).
    /// </summary>
    public virtual bool IsOver => false;

    /// <summary>
    /// What a game needs to show the result of the fight. It is sent to players who come back too late to be admitted.
    /// </summary>
    public virtual IEnumerable<CC_RECORD> ResultRecords => [];

    public static bool IsOpenField(KQ_StageData stage) => OpenFields.Contains(stage.a_eType);

    /// <summary>
    /// Creates the rules for a room. Each game mode has a class of its own, which is marked with the type of its
    /// stages, or for rooms without a stage, with the number of the map. All other rooms use this class.
    /// </summary>
    public static RoomRules CreateFor(Room room)
    {
        bool isChat = room.Key.Type != GROUP_TYPE.GAME_ROOM;
        if (isChat)
            return new RoomRules { Room = room };

        // The map of a stage has the same number as the stage.
        int map = room.Key.Map;
        var stage = StageRun.FindStageData(map);
        var modeClass = stage == null ? Modes.GetValueOrDefault(map) : Modes.GetValueOrDefault(stage.a_eType);
        var rules = modeClass == null ? new RoomRules() : (RoomRules)Activator.CreateInstance(modeClass)!;
        rules.Room = room;
        rules.Stage = stage;
        return rules;
    }

    /// <summary>True if the hero has made enough progress to follow an invitation to this room.</summary>
    public virtual bool CanHeroEnter(Hero hero) => StageRecords.HasCleared(hero, Stage?.a_vRequired);

    /// <summary>True if the player may enter and there is a free place, or one that is kept for the player.</summary>
    public virtual bool HasPlaceFor(RoomJoinRequest joinRequest)
    {
        bool hasPlace = !Room.IsFull || Room.IsInParty(joinRequest.Account);
        bool isAllowed = AllowedAccounts == null || AllowedAccounts.Contains(joinRequest.Account);
        return hasPlace && isAllowed;
    }

    /// <summary>
    /// Chooses a room for a player who has asked for this one: this room if it has a place, otherwise the channel that
    /// keeps a place for the player, otherwise the first channel with a free place.
    /// </summary>
    public virtual RoomKey ChooseRoom(RoomJoinRequest joinRequest)
    {
        // Players who want any channel of the map ask for channel 0, which nobody can enter.
        bool canBeEntered = Room.Key.IsChannel;
        if (canBeEntered && HasPlaceFor(joinRequest))
            return Room.Key;

        var channels = Room.Server.Rooms.Where(room => room.Key.IsChannelBeside(Room.Key));
        var channelOfPlayer = channels.FirstOrDefault(room => room.IsInParty(joinRequest.Account));
        return channelOfPlayer?.Key ?? Room.Key.FirstChannel(HasPlace);

        bool HasPlace(RoomKey key)
        {
            var channel = Room.Server.FindRoom(key);
            return channel == null || channel.Rules.HasPlaceFor(joinRequest);
        }
    }

    /// <summary>Decides whether a player may enter the room that <see cref="ChooseRoom"/> has returned.</summary>
    public virtual LoginResult CheckEntry(RoomJoinRequest joinRequest) =>
        HasPlaceFor(joinRequest) ? LoginResult.Accepted : LoginResult.Unknown;

    /// <summary>
    /// Chooses the team of a new player. It is not called for a player who takes part already and comes back.
    /// </summary>
    public virtual byte ChooseTeam(RoomJoinRequest joinRequest) => HeroTeam;

    /// <summary>True if a player may go to this room because the leader is here.</summary>
    public virtual bool CanFollow(RoomMember follower, RoomMember leader) => Invitations.IsInvited(follower, leader);

    public virtual void OnOpened() { }

    /// <summary>Called when a player has joined, after the reply to the login.</summary>
    public virtual void OnJoined(RoomMember member) { }

    /// <summary>
    /// Called when a player has received the state of the room and takes part in the fight. Tells the player how much
    /// damage everybody has done to the bosses so far.
    /// </summary>
    public virtual void OnReady(RoomMember member)
    {
        var bossDamage = CreateBossDamageRecord();
        if (bossDamage.m_lstUserID.Count > 0)
            member.Connection.Send(new CS_BROADCASTING(bossDamage).ToPacket());
    }

    /// <summary>
    /// Called when a player has left or lost the connection, and again if the player has not come back in time.
    /// </summary>
    public virtual void OnLeft(RoomMember member) { }

    /// <summary>
    /// Pays a player the gold and experience that the room has counted, and returns the totals. Returns null if the
    /// player's game counts them. Then the service only limits what the game submits.
    /// </summary>
    public virtual (long Gold, long Experience)? PayOut(long account) => null;

    /// <summary>
    /// Called before a player's record is passed on. It may change the record. Returns false to drop the record. The
    /// sender has been checked already.
    /// </summary>
    public virtual bool TryPrepareRelay(RoomMember sender, CC_RECORD record) => true;

    /// <summary>
    /// Called when a player has sent a record to a single other player, who may be disconnected at the moment.
    /// </summary>
    public virtual void OnPrivateRecord(long target, CC_RECORD record) { }

    /// <summary>True if the mode allows a hit, potion or revival at this moment.</summary>
    public virtual bool IsActionAllowed(RoomMember sender, CS_DEFEND_REQ request) => true;

    /// <summary>True if two heroes or bots cannot hurt each other.</summary>
    public virtual bool AreAllies(Fighter one, Fighter other) => one.Team == other.Team;

    /// <summary>True if two teams pull the monster's health in opposite directions, starting in the middle.</summary>
    public virtual bool IsTugOfWar(int spawnId) => false;

    /// <summary>Called when a hit has been counted.</summary>
    /// <param name="attacker">The attacking hero or bot, or null for any other attacker.</param>
    public virtual void OnHit(Fighter target, Fighter? attacker, CS_DEFEND_REQ hit) { }

    /// <summary>Called when a dead hero has been revived.</summary>
    public virtual void OnRevived(Fighter hero) { }

    /// <summary>
    /// Called for each fighter that a hit has killed, after the hit has been sent to the players. If several fighters
    /// have died together, all of them are dead at the first call.
    /// </summary>
    public virtual void OnKilled(Fighter victim, Fighter? killer) { }
}
