namespace Orvane.Game;

// What a stage and the sessions tell the boards of the single modes. A mode takes its operations from here when it brings its board.
public partial class KQ_GamePanelCtrl
{
    // Guild wars
    public virtual void InitPlunderScoreboard(int iRank, int iPoint) { }

    public virtual void ResetPlunderScoreboard(int iRank, int iPoint) { }
}
