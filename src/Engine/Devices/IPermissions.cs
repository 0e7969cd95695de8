namespace Orvane.Engine;

/// <summary>
/// Permissions that players can grant or refuse on phones. The callbacks run on the main thread, either inside the call
/// or later.
/// </summary>
public interface IPermissions
{
    /// <summary>
    /// Calls <paramref name="granted"/> if the game has all of these permissions. Does not ask the
    /// player.
    /// </summary>
    void Check(IReadOnlyList<string> permissions, Action granted, Action denied);

    /// <summary>Asks the player for these permissions.</summary>
    void Request(IReadOnlyList<string> permissions, Action granted, Action denied);
}

/// <summary>Grants everything, because desktop programs need no permissions.</summary>
public sealed class GrantedPermissions : IPermissions
{
    public void Check(IReadOnlyList<string> permissions, Action granted, Action denied) => granted();

    public void Request(IReadOnlyList<string> permissions, Action granted, Action denied) => granted();
}
