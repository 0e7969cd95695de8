namespace Orvane.Game;

// Rewards that a unit gets in a stage. Also counts how much damage each player has done to a boss.
public partial class KQ_UnitBase
{
    /// <summary>Experience for a new level that the room has not confirmed yet.</summary>
    private int m_iUnconfirmedEXP;

    /// <summary>Gives the unit gold that a monster has left.</summary>
    public virtual void AddGold(long lGold)
    {
        if (lGold <= 0 || m_vUnitBaseDB == null)
            return;

        // Bonus events can add more.
        m_vUnitBaseDB.AddGold(lGold);
        m_vUnitBaseDB.EventGold(lGold);
    }

    /// <summary>
    /// Gives the unit experience for damage. A unit that takes all health of a monster gets all its experience.
    /// </summary>
    /// <param name="lEXP">Experience for the whole monster.</param>
    /// <param name="iDamage">Damage that the unit has done to the monster.</param>
    /// <param name="iMaxHP">Maximum health of the monster.</param>
    public virtual void AddEXP(long lEXP, int iDamage, int iMaxHP)
    {
        if (iMaxHP < 1 || iDamage < 1 || lEXP <= 0 || m_vUnitBaseDB is not { } vDB)
            return;

        if (HasNoHealth || IsControlledElsewhere || vDB.a_iLevel >= KQ_LevelData.a_iLevelMAX)
            return;

        var fEXP = (float)lEXP * iDamage / iMaxHP;
        GainEXP(vDB, fEXP, fEventEXP: vDB.GetEventEXP(fEXP));
    }

    /// <summary>
    /// Corrects the gold and experience that this client has counted in the stage. The totals of the room are the right
    /// ones.
    /// </summary>
    public void SetEarningsFromRoom(long lGold, long lEXP)
    {
        if (m_vUnitBaseDB is not KQ_CharacterDB { m_bEarningsSubmitted: false } vDB)
            return;

        // The totals also contain the bonus of events, which stays as it is.
        vDB.m_lStageGold += lGold - vDB.GetTotalStageGold();
        CorrectExperience(vDB, lEXP);
    }

    /// <summary>Corrects the experience that this client has counted to the total of the room.</summary>
    private void CorrectExperience(KQ_CharacterDB vHero, long lTotalOfRoom)
    {
        // The total of the room replaces the fraction of a point that is left from earlier gains.
        vHero.m_fEXP = 0;

        // The room has already counted the experience that this client has requested for a new level. Here, it is only
        // added when the reply arrives.
        var lExpectedTotal = vHero.GetTotalStageExp() + m_iUnconfirmedEXP;
        var lMissingEXP = lTotalOfRoom - lExpectedTotal;
        var hasTooMuch = lMissingEXP < 0;
        if (hasTooMuch)
        {
            // Corrects the stage's gain and the hero's total. The level stays, because the room has confirmed it.
            vHero.m_lStageEXP += lMissingEXP;
            vHero.a_lEXP += lMissingEXP;
        }
        else if (lMissingEXP > 0 && vHero.a_iLevel < KQ_LevelData.a_iLevelMAX)
        {
            GainEXP(vHero, lMissingEXP, fEventEXP: 0);
        }
    }

    /// <summary>Adds experience for a new level that the room has confirmed.</summary>
    /// <param name="lExp">Experience before.</param>
    /// <param name="lAddExp">Experience that is added.</param>
    public void DoLevelUp(long lExp, int lAddExp)
    {
        m_iUnconfirmedEXP = Math.Max(0, m_iUnconfirmedEXP - lAddExp);
        a_lEXP = Math.Max(a_lEXP, lExp);
        var hasNewLevel = m_vUnitBaseDB?.AddEXP(lAddExp, fEventEXP: 0) == true;
        if (hasNewLevel)
            OnUnitLevelUP(bExecFX: true);
    }

    /// <summary>
    /// Updates stats and gauges after a new level. The unit gets all its health back, unless it is dead.
    /// </summary>
    /// <param name="bExecFX">If false, there is no effect and no message.</param>
    public virtual void OnUnitLevelUP(bool bExecFX)
    {
        // Updating the stats also restores the health.
        var isDead = HasNoHealth;
        ResetSTATs();
        if (isDead)
            LoseAllHealth();

        InitGaugeEXP();
        InitGaugeHP();
        ResetLevelUI();
        if (!bExecFX)
            return;

        var isOwnHero = !IsControlledElsewhere && !m_bBot;
        if (isOwnHero)
            AnnounceLevel();

        InvokeFX(m_vLevelUpFX);
    }

    /// <summary>Announces a new level to the player and in the chat, and the full health to the room.</summary>
    private void AnnounceLevel()
    {
        CurrentScreen?.BeginLevelupLabelUI();
        KQ_ChatCtrl.CheckShowoff(
            SHOW_TYPE.Char,
            SHOW_KIND.Level,
            SHOW_ACTION_TYPE.None,
            m_vUnitBaseDB?.a_iLevel ?? 0,
            vTarget: null
        );

        // The room ignores the full health of a dead hero.
        SendOwnDefend(KQ_DefendAction.SetHP, lValue: 0, iAmount: m_iMaxHP);
    }

    public virtual void AddPoint(long lPoint)
    {
        if (lPoint > 0)
            m_vUnitBaseDB?.AddPoint(lPoint);
    }

    public virtual void AddPlunderPoint(long lPoint)
    {
        if (lPoint > 0)
            m_vUnitBaseDB?.AddPlunderPoint(lPoint);
    }

    public virtual void AddBattlePoint(long lPoint)
    {
        if (lPoint > 0)
            m_vUnitBaseDB?.AddBattlePoint(lPoint);
    }

    public virtual void AddDropITEM(KQ_ItemGroupData? vDropGroup)
    {
        if (vDropGroup != null)
            m_vUnitBaseDB?.AddDropITEM(vDropGroup, btRun: 0);
    }

    /// <summary>
    /// Returns which part of a reward this client pays for a confirmed hit: 1 for everything or 0 for nothing. Each
    /// client pays only its own units.
    /// </summary>
    /// <param name="vGainer">Set to the unit that gets the reward. Doesn't change if the result is 0.</param>
    public float PartyShare(KQ_UnitBase vAttacker, ref KQ_UnitBase? vGainer)
    {
        if (FindEarner(vAttacker) is not { } vEarner)
            return 0;

        vGainer = vEarner;
        return 1;
    }

    /// <summary>Returns the unit of this client that is rewarded for a hit, or null if another client pays.</summary>
    private static KQ_UnitBase? FindEarner(KQ_UnitBase vAttacker)
    {
        if (KQ_UIBase.CurrentMode is LiveRaidMode vRaid)
            return vRaid.EarnerOf(vAttacker);

        return vAttacker.IsControlledElsewhere ? null : vAttacker;
    }

    /// <summary>
    /// Starts counting the damage to this boss. Until then, the list of players still shows the shares of the last
    /// boss.
    /// </summary>
    internal void StartCountingDamage(KQ_PlayUI? vHostUI)
    {
        if (m_dicMonSpawnDamage != null)
            return;

        m_dicMonSpawnDamage = [];
        if (vHostUI.OrNull() is { } vStage && vStage.a_vGamePanel.OrNull() is { } vPanel)
            vStage.Mode.FindPlayerList(vPanel).OrNull()?.InitContributeLabel();
    }

    /// <summary>Adds a player's damage to this boss, and shows the player's share in the list of players.</summary>
    /// <param name="bInit">
    /// If true, the damage is the total that another client has counted. It replaces the known total if it is higher.
    /// </param>
    public void CalcSquadDamage(long lUnitID, int iDamage, KQ_PlayUI? vHostUI, bool bInit)
    {
        if (m_dicMonSpawnDamage == null || !vHostUI.Exists())
            return;

        var iKnown = m_dicMonSpawnDamage.GetValueOrDefault(lUnitID);
        var iTotal = bInit ? Math.Max(iKnown, iDamage) : int.CreateSaturating((long)iKnown + iDamage);
        if (iDamage >= 1)
            m_dicMonSpawnDamage[lUnitID] = iTotal;

        ShowShareOf(lUnitID, vHostUI);
    }

    internal void ShowAllShares(KQ_PlayUI vStage)
    {
        foreach (var (lPlayerID, iTotal) in m_dicMonSpawnDamage ?? [])
            vStage.ShowShare(lPlayerID, iTotal, m_iMaxHP);
    }

    /// <summary>Shows a player's share of the damage to this boss, if they have done any.</summary>
    private void ShowShareOf(long lUnitID, KQ_PlayUI vStage)
    {
        if (m_dicMonSpawnDamage?.TryGetValue(lUnitID, out var iTotal) == true)
            vStage.ShowShare(lUnitID, iTotal, m_iMaxHP);
    }

    /// <summary>
    /// Returns the players who have done enough damage to this boss to get a reward. Between teams, these are only the
    /// players of the given team.
    /// </summary>
    public List<long> GetSquadRewardPlayerList(
        KQ_StageType eType,
        byte btTeam,
        IReadOnlyDictionary<long, KQ_CharacterCtrl> dicCHARs
    )
    {
        var vMode = StageMode.Get(eType);
        if (vMode.TeamShareOfBossHealth <= 0)
            return [];

        var fHealthOfTeam = MathF.Floor(m_iMaxHP * vMode.TeamShareOfBossHealth);
        var fRequiredPercent = KQ_FormulaData.GetEnableGainRewardBossHP(eType);
        List<long> vPlayers = [];
        foreach (var (lUnitID, iDamage) in m_dicMonSpawnDamage ?? [])
        {
            var isInTeam = !vMode.IsPvp || dicCHARs.GetValueOrDefault(lUnitID).OrNull()?.m_btTEAM == btTeam;
            var fPercent = iDamage / fHealthOfTeam * 100;
            if (isInTeam && fPercent >= fRequiredPercent)
                vPlayers.Add(lUnitID);
        }

        return vPlayers;
    }

    internal bool IsBossOf(KQ_StageData? vStage) =>
        m_vSpawnData != null && vStage?.a_vBossID.Contains(m_vSpawnData.a_iID) == true;

    /// <summary>
    /// Rewards an attacker for a hit on this unit that the service has confirmed. In a live raid, the player's hero
    /// gains the gold and experience for the hits of all allies.
    /// </summary>
    internal void RewardOnline(KQ_UnitBase vAttacker, int iDamage)
    {
        // Each client rewards only its own units. PartyShare looks for the one that gains from this hit, and returns 0
        // if there is none.
        KQ_UnitBase? vGainer = null;
        var isRewardedHere = PartyShare(vAttacker, ref vGainer) > 0;
        if (!isRewardedHere || !vGainer.Exists() || m_vUnitBaseDB is not { } vDB)
            return;

        if (HasNoHealth)
        {
            vGainer.AddGold(vDB.GetDropGold());

            // The clients of the allies reward their kills themselves.
            if (!vAttacker.IsControlledElsewhere)
                RewardKill(vAttacker, vGainer);
        }

        vGainer.AddEXP(vDB.GetDropEXP(), iDamage, m_iMaxHP);
    }

    /// <summary>Rewards an attacker offline. Called before the hit takes the health.</summary>
    private void RewardOffline(KQ_UnitBase vAttacker, int iLostHealth)
    {
        var vDB = m_vUnitBaseDB!;
        if (IsDie(iLostHealth))
        {
            vAttacker.AddGold(vDB.GetDropGold());
            RewardKill(vAttacker, vAttacker);
        }

        // In a tug of war, one team raises the health, so the loss can be negative.
        vAttacker.AddEXP(vDB.GetDropEXP(), Math.Abs(iLostHealth), m_iMaxHP);

        // The screen shows which share of the boss's health each hero has taken.
        var isHero = vAttacker.m_eUnitTYPE == KQ_UnitType.Char;
        if (isHero && IsBossOf(HostStage.OrNull()?.a_vStageDB?.a_vStageData))
            CurrentScreen?.CalcLevelOfContribution(iLostHealth, vAttacker);
    }

    /// <summary>Gives the killer a random item, and counts the kill for the gainer's missions.</summary>
    private void RewardKill(KQ_UnitBase vKiller, KQ_UnitBase vGainer)
    {
        if (KQ_Util.Random(KQ_Constant.m_iDropRateMAX) < m_vUnitBaseDB!.GetDropRate())
            vKiller.AddDropITEM(m_vUnitBaseDB.GetDropGroup());

        if (m_eUnitTYPE == KQ_UnitType.None && vGainer.m_vUnitBaseDB is { } vGainerDB)
            CurrentScreen?.AddMissionValue(vGainerDB, KQ_MissionConditionType.mon_kill, 1);
    }

    /// <summary>
    /// Adds experience. In a room, experience for a new level is only requested, because the level changes the health,
    /// and only the room may do that.
    /// </summary>
    private void GainEXP(KQ_UnitBaseDB vDB, float fEXP, float fEventEXP)
    {
        if (KQ_UIBase.a_bCanUseNET && RequestNewLevel(vDB, fEXP))
            return;

        var hasNewLevel = vDB.AddEXP(fEXP, fEventEXP);
        if (hasNewLevel)
            OnUnitLevelUP(bExecFX: true);
        else
            UpdateGaugeEXP();
    }

    /// <summary>Asks the room for a new level. Returns false if the experience isn't enough for one.</summary>
    private bool RequestNewLevel(KQ_UnitBaseDB vDB, float fEXP)
    {
        // This already contains the bonus of events. It is 0 if there is no new level.
        var iForNewLevel = vDB.CanLevelup(fEXP);
        if (iForNewLevel <= 0)
            return false;

        m_iUnconfirmedEXP += iForNewLevel;
        SendOwnDefend(KQ_DefendAction.LevelUp, lValue: vDB.a_lEXP, iAmount: iForNewLevel);
        return true;
    }
}
