namespace Orvane.Game;

// What a unit earns in a stage, and what a boss remembers of those who struck it.
public partial class KQ_UnitBase
{
    /// <summary>The experience that waits for the room to confirm a new level.</summary>
    private int m_iAskedEXP;

    public virtual void AddGold(long lGold)
    {
        if (lGold <= 0 || m_vUnitBaseDB == null)
            return;

        lGold = KQ_FormulaData.CheckBOUND(
            KQ_StatType.DropGoldB,
            KQ_FormulaData.PickRANGE(KQ_StatType.DropGoldI, lGold)
        );
        if (lGold > 0)
        {
            m_vUnitBaseDB.AddGold(lGold);
            m_vUnitBaseDB.EventGold(lGold);
        }
    }

    /// <summary>Earns the share of a victim's experience that the damage is of its life.</summary>
    public virtual void AddEXP(long lEXP, int iDamage, int iMaxHP)
    {
        if (
            iMaxHP < 1
            || iDamage < 1
            || lEXP <= 0
            || m_vUnitBaseDB is not { } vDB
            || IsDie()
            || CanREV()
            || vDB.a_iLevel >= KQ_LevelData.a_iLevelMAX
        )
        {
            return;
        }

        var fShare = (float)lEXP * iDamage / iMaxHP;
        var fEXP = KQ_FormulaData.CheckBOUND(
            KQ_StatType.DropExpB,
            KQ_FormulaData.PickRANGE(KQ_StatType.DropExpI, fShare)
        );
        if (fEXP > 0)
            TakeEXP(vDB, fEXP, vDB.GetEventEXP(fEXP));
    }

    /// <summary>Corrects what this game has counted by what the room has.</summary>
    public void SetEarningsFromRoom(long lGold, long lEXP)
    {
        if (m_vUnitBaseDB is not KQ_CharacterDB { m_bEarningsSubmitted: false } vDB)
            return;

        vDB.m_lStageGold += lGold - vDB.GetTotalStageGold();
        vDB.m_fEXP = 0;
        var lMissing = lEXP - vDB.GetTotalStageExp() - m_iAskedEXP;
        if (lMissing < 0)
        {
            vDB.m_lStageEXP += lMissing;
            vDB.a_lEXP += lMissing;
        }
        else if (lMissing > 0 && vDB.a_iLevel < KQ_LevelData.a_iLevelMAX)
        {
            TakeEXP(vDB, lMissing, 0);
        }
    }

    /// <summary>The room has confirmed experience that completes a level.</summary>
    public void DoLevelUp(long lExp, int lAddExp)
    {
        m_iAskedEXP = Math.Max(0, m_iAskedEXP - lAddExp);
        a_lEXP = Math.Max(a_lEXP, lExp);
        if (m_vUnitBaseDB?.AddEXP(lAddExp, 0) == true)
            OnUnitLevelUP(true);
    }

    private void TakeEXP(KQ_UnitBaseDB vDB, float fEXP, float fEventEXP)
    {
        // A new level changes the life, which only the room may do.
        if (KQ_UIBase.a_bCanUseNET && vDB.CanLevelup(fEXP) is > 0 and var iAmount)
        {
            m_iAskedEXP += iAmount;
            SendOwnDefend(KQ_DefendAction.LevelUp, vDB.a_lEXP, iAmount);
        }
        else if (vDB.AddEXP(fEXP, fEventEXP))
        {
            OnUnitLevelUP(true);
        }
        else
        {
            UpdateGaugeEXP();
        }
    }

    public virtual void OnUnitLevelUP(bool bExecFX)
    {
        var bFallen = IsDie();
        ResetSTATs();

        // He keeps what he had earned before he fell, but only a revival gives life.
        if (bFallen)
            m_iHP = m_iDeadHP;

        InitGaugeEXP();
        InitGaugeHP();
        ResetLevelUI();
        if (!bExecFX)
            return;

        if (!CanREV() && !m_bBot)
        {
            CurrentScreen?.BeginLevelupLabelUI();
            KQ_ChatCtrl.CheckShowoff(
                SHOW_TYPE.Char,
                SHOW_KIND.Level,
                SHOW_ACTION_TYPE.None,
                m_vUnitBaseDB?.a_iLevel ?? 0,
                null
            );
            SendOwnDefend(KQ_DefendAction.SetHP, 0, m_iMaxHP);
        }

        InvokeFX(m_vLevelUpFX);
    }

    public virtual void AddPoint(long lPoint) => (lPoint > 0 ? m_vUnitBaseDB : null)?.AddPoint(lPoint);

    public virtual void AddPlunderPoint(long lPoint) => (lPoint > 0 ? m_vUnitBaseDB : null)?.AddPlunderPoint(lPoint);

    public virtual void AddBattlePoint(long lPoint) => (lPoint > 0 ? m_vUnitBaseDB : null)?.AddBattlePoint(lPoint);

    public virtual void AddDropITEM(KQ_ItemGroupData? vDropGroup)
    {
        if (vDropGroup != null)
            m_vUnitBaseDB?.AddDropITEM(vDropGroup, 0);
    }

    /// <summary>How much this client pays for a confirmed hit, and to whom.</summary>
    public float PartyShare(KQ_UnitBase vAttacker, ref KQ_UnitBase? vGainer)
    {
        // The others see to their own.
        var vOwn = vAttacker.CanREV() ? null : vAttacker;
        if ((KQ_UIBase.CurrentMode is LiveRaidMode vRaid ? vRaid.EarnerOf(vAttacker) : vOwn) is not { } vEarner)
            return 0;

        vGainer = vEarner;
        return 1;
    }

    /// <summary>The list of players shows the shares in the last boss until this one has its first wound.</summary>
    internal void BeginTally(KQ_PlayUI? vHostUI)
    {
        if (m_dicMonSpawnDamage != null)
            return;

        m_dicMonSpawnDamage = [];
        if (vHostUI.OrNull() is { Mode: var vMode } vStage && vStage.a_vGamePanel.OrNull() is { } vPanel)
            vMode.FindPlayerList(vPanel).OrNull()?.InitContributeLabel();
    }

    /// <param name="bInit">The damage is a total that another client has counted, and holds only if it is the
    /// larger.</param>
    public void CalcSquadDamage(long lUnitID, int iDamage, KQ_PlayUI? vHostUI, bool bInit)
    {
        if (m_dicMonSpawnDamage == null || !vHostUI.Exists())
            return;

        var iKnown = m_dicMonSpawnDamage.GetValueOrDefault(lUnitID);
        if (iDamage >= 1)
        {
            m_dicMonSpawnDamage[lUnitID] = bInit
                ? Math.Max(iKnown, iDamage)
                : int.CreateSaturating((long)iKnown + iDamage);
        }

        if (m_dicMonSpawnDamage.TryGetValue(lUnitID, out var iTotal))
            vHostUI.ShowShare(lUnitID, iTotal, m_iMaxHP);
    }

    /// <summary>Those who have dealt this boss enough to share in its reward.</summary>
    public List<long> GetSquadRewardPlayerList(
        KQ_StageType eType,
        byte btTeam,
        IReadOnlyDictionary<long, KQ_CharacterCtrl> dicCHARs
    )
    {
        if (StageMode.Get(eType) is not { TeamShareOfBossHealth: > 0 and var fPart } vMode)
            return [];

        var fWhole = MathF.Floor(m_iMaxHP * fPart);
        return
        [
            .. from vDealt in m_dicMonSpawnDamage ?? []
            where !vMode.IsPvp || dicCHARs.GetValueOrDefault(vDealt.Key).OrNull()?.m_btTEAM == btTeam
            where vDealt.Value / fWhole * 100 >= KQ_FormulaData.GetEnableGainRewardBossHP(eType)
            select vDealt.Key,
        ];
    }

    internal bool IsBossOf(KQ_StageData? vStage) =>
        m_vSpawnData != null && vStage?.a_vBossID.Contains(m_vSpawnData.a_iID) == true;

    private void RewardOffline(KQ_UnitBase vAttacker, int iChange)
    {
        var vDB = m_vUnitBaseDB!;
        if (IsDie(iChange))
        {
            vAttacker.AddGold(vDB.GetDropGold());
            RewardKill(vAttacker, vAttacker);
        }

        vAttacker.AddEXP(vDB.GetDropEXP(), Math.Abs(iChange), m_iMaxHP);

        // A contribution is a share of the bosses' life, which blows at their guards would carry past the whole.
        if (vAttacker.m_eUnitTYPE == KQ_UnitType.Char && IsBossOf(HostStage.OrNull()?.a_vStageDB?.a_vStageData))
            CurrentScreen?.CalcLevelOfContribution(iChange, vAttacker);
    }

    internal void RewardOnline(KQ_UnitBase vAttacker, int iDamage)
    {
        var vGainer = vAttacker;
        if (
            m_vUnitBaseDB is not { } vDB
            || PartyShare(vAttacker, ref vGainer) is not (> 0 and var fShare)
            || !vGainer.Exists()
        )
        {
            return;
        }

        if (IsDie())
        {
            vGainer.AddGold((long)(fShare * vDB.GetDropGold()));
            if (!vAttacker.CanREV())
                RewardKill(vAttacker, vGainer);
        }

        vGainer.AddEXP((long)(fShare * vDB.GetDropEXP()), iDamage, m_iMaxHP);
    }

    private void RewardKill(KQ_UnitBase vKiller, KQ_UnitBase vGainer)
    {
        if (KQ_Util.Random(KQ_Constant.m_iDropRateMAX) < m_vUnitBaseDB!.GetDropRate())
            vKiller.AddDropITEM(m_vUnitBaseDB.GetDropGroup());

        if (m_eUnitTYPE == KQ_UnitType.None && vGainer.m_vUnitBaseDB is { } vGainerDB)
            CurrentScreen?.AddMissionValue(vGainerDB, KQ_MissionConditionType.mon_kill, 1);
    }
}
