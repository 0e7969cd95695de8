namespace Orvane.Game;

// What the result window asks of the stage in single modes. A mode takes its operations from here when it brings its rules.
public partial class KQ_PlayUI
{
    /// <summary>The points that a defender has earned in a plunder.</summary>
    public virtual long GetBattlePoint(bool bFinish) => 0;
}
