namespace Orvane.Game;

/// <summary>Error codes with which the service refuses a guild call. Some calls use the same number.</summary>
public static class GuildErrorCode
{
    // All calls.
    public const int NoSuchGuild = -1102;
    public const int AlreadyInGuild = -1103;

    /// <summary>The member, request or invitation that a call is about no longer exists.</summary>
    public const int NoLongerExists = -1104;
    public const int NotAllowed = -110;

    // Requests and invitations.
    public const int GuildIsFull = -103;
    public const int RequirementsNotMet = -105;
    public const int AlreadyApplied = -106;
    public const int MustWaitToJoin = -107;

    // Creating a guild.
    public const int NotEnoughGold = -2;
    public const int MustWaitToCreate = -3;
    public const int NameIsTaken = -102;
    public const int InvalidName = -103;
    public const int StageNotCleared = -104;

    /// <summary>There are not enough points or odin for a skill, or it has the highest level.</summary>
    public const int SkillNotAvailable = -103;

    // Changing the settings.
    public const int MayNotChangeSettings = -1;
    public const int TooManyChanges = -2;
    public const int InvalidSettings = -3;
}
