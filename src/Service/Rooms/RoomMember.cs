namespace Orvane.Service;

/// <summary>
/// A player in a room, from the login to the end of the session. The player's account number is also the id of the
/// player's hero.
/// </summary>
internal sealed class RoomMember(Connection connection, RoomJoinRequest joinRequest, Room room, Fighter fighter)
{
    public Connection Connection => connection;

    public RoomJoinRequest JoinRequest => joinRequest;

    public RoomPass Pass => joinRequest.Pass;

    public Room Room => room;

    public Fighter Fighter => fighter;

    public byte Team => fighter.Team;

    public long Account => Pass.Account;

    /// <summary>True if the player has received the state of the room, and takes part in the fight.</summary>
    public bool IsReady { get; set; }

    /// <summary>
    /// True if the player has submitted their earnings to leave the stage. The game ignores all later payments.
    /// </summary>
    public bool HasSubmittedEarnings { get; set; }

    /// <summary>
    /// True if the player has been allowed to go to another room of the same type. The game ignores all further
    /// messages of this room.
    /// </summary>
    public bool IsChangingRoom { get; set; }

    /// <summary>To whom the player has offered to fight as a mercenary.</summary>
    public KQ_MercenaryType MercenaryType => Server.Hires.OfferOf(Account);

    /// <summary>When the player has sent the last few chat lines of this session.</summary>
    public List<TimeSpan> ChatTimes { get; } = [];

    /// <summary>The account whose whispers the player is reading, or 0 if no whispers are open.</summary>
    public long OpenWhisperAccount { get; set; }

    public RoomServer Server => Connection.Server;

    public LocalService Service => Server.Service;

    /// <summary>
    /// Returns the rules of the member's room. Refuses the message that is being handled if the room has another mode.
    /// </summary>
    public T GetRules<T>()
        where T : RoomRules => room.Rules as T ?? throw Refusal.BadRequest("It does not belong in this room.");
}

/// <summary>Raised when a player has joined a town, stage or chat, after the reply to the login.</summary>
internal sealed record RoomMemberJoined(RoomMember Member);

/// <summary>Raised when a player's session with a town, stage or chat has ended.</summary>
internal sealed record RoomMemberLeft(RoomMember Member);
