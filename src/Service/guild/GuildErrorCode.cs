namespace Orvane.Service;

/// <summary>
/// Results with which several guild calls refuse a request. The client has a text for each. Calls that give one of
/// these numbers another meaning have constants of their own.
/// </summary>
internal static class GuildErrorCode
{
    public const int NoSuchGuild = -1102;
    public const int AlreadyInGuild = -1103;

    /// <summary>The member, request or invitation that a call is about no longer exists.</summary>
    public const int NoLongerExists = -1104;
    public const int NotAllowed = -110;
}
