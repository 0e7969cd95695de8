namespace Orvane.Game;

// What a stage and the sessions ask of the single modes. A mode takes its operations from here when it brings its rules.
public partial class KQ_PlayUI
{
    /// <summary>The waves of a territory that have been beaten.</summary>
    [NotContent]
    public int a_iTerritoryStage { get; set; }

    public virtual void StartAllyGuildCoreTimer(int iSeconds) { }

    public virtual void DoPlunderCutscene(bool bStart, bool bEnd) { }

    public virtual void OnFreeFightPopUp(bool bResult) { }

    public virtual void UpdateIntruder(long lUnitID, int iHits, bool bDead) { }

    public virtual void MeleeBotRevival(long lUnitID) { }

    /// <summary>False when no result of a free fight is shown.</summary>
    public virtual bool CloseFreeFightResult() => false;

    public virtual void MeleeBotAdd(long lUnitID, byte btTeam) { }

    public virtual void EntryIntruder(long lUnitID) { }

    public virtual void RemoveIntruder(long lUnitID) { }

    public virtual void RemoveFreeFightChar(long lUnitID) { }

    public virtual void SetFreeFightAttackPonit(KQ_UnitBase vAttacker, float fRate) { }

    public virtual void FreeFightScore(KQ_CharacterCtrl vAttacker, KQ_CharacterCtrl vDefender) { }

    public virtual void OnCC_FREE_FIGHT_DATA(CC_FREE_FIGHT_DATA vMSG) { }

    public virtual void OnCC_MELEE_BATTLE_REQUEST(CC_MELEE_BATTLE_REQUEST vMSG) { }

    public virtual void OnCC_MELEE_BATTLE_REQUEST_REPLY(CC_MELEE_BATTLE_REQUEST_REPLY vMSG) { }
}
