namespace Orvane.Game;

// What a stage and the sessions ask of the single modes. A mode takes its operations from here when it brings its rules.
public partial class KQ_PlayUI
{
    /// <summary>The waves of a territory that have been beaten.</summary>
    [NotContent]
    public int a_iTerritoryStage { get; set; }

    /// <summary>The player's part in a run with mercenaries.</summary>
    public KQ_MercenaryKindType a_eMercenaryKindType { get; protected set; } = KQ_MercenaryKindType.None;

    public virtual void StartAllyGuildCoreTimer(int iSeconds) { }

    public virtual void DoPlunderCutscene(bool bStart, bool bEnd) { }

    public virtual void CalcRealTimeRaidReward(int iUnitID, bool bFinal) { }

    public virtual void OnFreeFightPopUp(bool bResult) { }

    public virtual void UpdateIntruder(long lUnitID, int iHits, bool bDead) { }

    public virtual void MeleeBotRevival(long lUnitID) { }

    /// <summary>False when no result of a free fight is shown.</summary>
    public virtual bool CloseFreeFightResult() => false;

    /// <summary>Hands the score of a training game that was left unfinished to the service.</summary>
    public virtual void SaveMiniGame() { }

    public virtual void MeleeBotAdd(long lUnitID, byte btTeam) { }
}
