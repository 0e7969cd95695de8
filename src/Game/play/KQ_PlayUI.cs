namespace Orvane.Game;

/// <summary>The controller of a stage.</summary>
public partial class KQ_PlayUI : KQ_UIBaseMMO
{
    /// <summary>The panel over the stage, once it has been made.</summary>
    public KQ_GamePanelCtrl? a_vGamePanel { get; protected set; }

    /// <summary>The result window while there is one.</summary>
    public KQ_ResultCtrl? a_vResultUI { get; protected set; }
}
