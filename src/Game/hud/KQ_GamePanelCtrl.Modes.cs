namespace Orvane.Game;

// What a stage and the sessions tell the boards of the single modes. A mode takes its operations from here when it brings its board.
public partial class KQ_GamePanelCtrl
{
    // Guild wars
    public virtual void InitPlunderScoreboard(int iRank, int iPoint) { }

    public virtual void ResetPlunderScoreboard(int iRank, int iPoint) { }

    // Field battles
    public KQ_MeleePlayerListCtrl? a_vMeleePlayerListCtrl { get; protected set; }

    public virtual void InitMelee() { }

    public virtual void ShowMeleeSet() { }

    public virtual void RemoveMeleeBuffPlayer(long lUnitID) { }

    public virtual void MeleeWatchState(bool bWatch) { }

    public virtual void MeleeEntranceBuffIcon(long lUnitID, int iBuffID, float fDuration) { }

    public virtual void OnFreeFightKillBoard(int iKills, int iContinuityKills, int iBestKills) { }
}
