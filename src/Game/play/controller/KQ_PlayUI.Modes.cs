namespace Orvane.Game;

// What a stage and the sessions ask of the single modes. A mode takes its operations from here when it brings its rules.
public partial class KQ_PlayUI
{
    public virtual void StartAllyGuildCoreTimer(int iSeconds) { }

    public virtual void DoPlunderCutscene(bool bStart, bool bEnd) { }

    public virtual void CalcRealTimeRaidReward(int iUnitID, bool bFinal) { }

    public virtual void OnFreeFightPopUp(bool bResult) { }

    public virtual void MeleeBotAdd(long lUnitID, byte btTeam) { }
}
