namespace Orvane.Engine;

/// <summary>The system's run-time permissions. Answers come on the main thread, at once or later.</summary>
public interface IPermissions
{
    /// <summary>Tells whether all the permissions are held, without troubling the player.</summary>
    void Check(IReadOnlyList<string> permissions, Action granted, Action denied);

    /// <summary>Asks the player for the permissions.</summary>
    void Request(IReadOnlyList<string> permissions, Action granted, Action denied);
}

/// <summary>A desktop lets a program write to its own data folder without asking.</summary>
public sealed class GrantedPermissions : IPermissions
{
    public void Check(IReadOnlyList<string> permissions, Action granted, Action denied) => granted();

    public void Request(IReadOnlyList<string> permissions, Action granted, Action denied) => granted();
}
