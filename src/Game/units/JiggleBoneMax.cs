namespace Orvane.Game;

/// <summary>A bone that swings after the motion of its model.</summary>
public partial class JiggleBoneMax : Component
{
    /// <summary>Keeps all such bones still. Every screen sets it when it is created.</summary>
    public static bool bDISABLE { get => Client.State<Switch>().bDISABLE; set => Client.State<Switch>().bDISABLE = value; }

    private sealed class Switch
    {
        public bool bDISABLE = true;
    }
}
