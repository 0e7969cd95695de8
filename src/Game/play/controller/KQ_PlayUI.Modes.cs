namespace Orvane.Game;

// What a stage and the sessions ask of the single modes. A mode takes its operations from here when it brings its rules.
public partial class KQ_PlayUI
{
    /// <summary>The waves of a territory that have been beaten.</summary>
    [NotContent]
    public int a_iTerritoryStage { get; set; }

    public virtual void StartAllyGuildCoreTimer(int iSeconds) { }

    public virtual void DoPlunderCutscene(bool bStart, bool bEnd) { }

    public virtual void UpdateIntruder(long lUnitID, int iHits, bool bDead) { }

    public virtual void EntryIntruder(long lUnitID) { }

    public virtual void RemoveIntruder(long lUnitID) { }
}
