namespace Orvane.Game;

// The stage is the host of the level's script: it performs the actions that concern more than one unit.
public partial class KQ_PlayUI
{
    private const float m_fLongestStand = 12;
    private const float m_fFirstSteps = 1;

    private Vector3? m_vTaughtToMoveAt;

    /// <summary>
    /// The lesson on moving holds the level's script until the hero has moved, or has had long enough to.
    /// </summary>
    public bool a_bAwaitsFirstSteps =>
        m_vTaughtToMoveAt is { } vFrom
        && a_vGamePanel.OrNull()?.a_fTimer < m_fLongestStand
        && m_vMainChar.OrNull() is { } vHero
        && Vector3.Distance(vFrom, vHero.Owner.Position) < m_fFirstSteps;

    public override bool OnACTION(KQ_ActionBase? vAction, KQ_OBJBase? vHost)
    {
        if (!base.OnACTION(vAction, vHost))
            return false;

        switch (vAction)
        {
            case KQ_ActionDamageRate vRate:
                OnACTION_DAMAGE_RATE(vRate, vHost);
                break;
            case KQ_ActionExit vExit:
                OnACTION_EXIT(vExit, vHost);
                break;
            case KQ_ActionUnit vUnit:
                OnACTION_UNIT(vUnit, vHost);
                break;
            case KQ_ActionUI vUI:
                OnACTION_UI(vUI, vHost);
                break;
            case KQ_ActionTutorial vTutorial:
                OnACTION_TUTORIAL(vTutorial, vHost);
                break;
            case KQ_ActionCutscene vCutscene:
                OnACTION_CUTSCENE(vCutscene, vHost);
                break;
        }

        return true;
    }

    public virtual void OnACTION_DAMAGE_RATE(KQ_ActionDamageRate vAction, KQ_OBJBase? vHost) =>
        m_fDR = vAction.a_fDamageRate;

    public virtual void OnACTION_EXIT(KQ_ActionExit vAction, KQ_OBJBase? vHost) => Start(ExitMission(vAction, vHost));

    public virtual void OnACTION_UI(KQ_ActionUI vAction, KQ_OBJBase? vHost) =>
        vAction.a_vUI = AddDynamicUI(vAction.a_iUI, m_vPopupUIs);

    public virtual void OnACTION_TUTORIAL(KQ_ActionTutorial vAction, KQ_OBJBase? vHost)
    {
        if (a_bTutorialSTAGE && vAction.a_vParam is [_, var iMessageGroup, ..])
            ResetTutorialStage(iMessageGroup, vAction.a_eActionTutorialStageType);
    }

    public virtual void OnACTION_CUTSCENE(KQ_ActionCutscene vAction, KQ_OBJBase? vHost)
    {
        if (vAction.a_eActionCutSceneType == KQ_ActionCutSceneType.play)
            ExecCutscene(vAction, vHost);
    }

    public virtual void OnACTION_UNIT(KQ_ActionUnit vAction, KQ_OBJBase? vHost)
    {
        switch (vAction.a_eActionUnitType)
        {
            case KQ_ActionUnitType.spawn:
                SpawnUnit(vAction, vHost);
                break;
            case KQ_ActionUnitType.remove:
                RemoveUNITs(vAction);
                break;
            case KQ_ActionUnitType.changeAI:
                ChangeAI(vAction);
                break;
            case KQ_ActionUnitType.execSkill:
                ExecSkill(vAction);
                break;
            case KQ_ActionUnitType.autohunt:
                AutoHunt(vAction);
                break;
            case KQ_ActionUnitType.targetmove:
                TargetMove(vAction);
                break;
        }
    }

    /// <summary>Without groups it takes every spawned unit that is on a side.</summary>
    public void RemoveUNITs(KQ_ActionUnit vAction)
    {
        if (vAction.a_vGroups.IsEmpty)
            RemoveUNITs(KQ_RelationType.all, 0, bExceptRelationNone: true);

        foreach (var iGroup in vAction.a_vGroups)
            RemoveUNITs(KQ_RelationType.all, iGroup, bExceptRelationNone: false);
    }

    /// <summary>Lets the spawned units die that are this to the main character; group 0 is any.</summary>
    public void RemoveUNITs(KQ_RelationType eRelation, int iGroupID, bool bExceptRelationNone) =>
        GetUnitList<KQ_UnitBase>(
            m_vMainChar,
            eRelation,
            iGroupID: iGroupID,
            bCheckAlive: true,
            bCheckSpawnGroup: true,
            bExceptRelationNone: bExceptRelationNone
        )
            ?.ForEach(vUnit => vUnit.Start(vUnit.OnDIE()));

    public void ChangeAI(KQ_ActionUnit vAction) =>
        Living(vAction, bZeroIsMainChar: false).ForEach(vUnit => vUnit.ChangeAI(vAction, this));

    public void ExecSkill(KQ_ActionUnit vAction)
    {
        foreach (var vUnit in Living(vAction, bZeroIsMainChar: false).OfType<KQ_AnimatableUnit>())
            vUnit.InvokeSkill(vAction.a_iValue);
    }

    public void AutoHunt(KQ_ActionUnit vAction)
    {
        if (FindUnit<KQ_UnitBase>(vAction.a_iValue).OrNull() is not { } vTarget)
            return;

        foreach (var vUnit in Living(vAction, bZeroIsMainChar: true).OfType<KQ_AnimatableUnit>())
            vUnit.PickAutoTarget(vTarget.Owner.Position);
    }

    public void TargetMove(KQ_ActionUnit vAction)
    {
        if (FindUnit<KQ_UnitBase>(vAction.a_iValue).OrNull() is not { } vTarget)
            return;

        foreach (var vUnit in Living(vAction, bZeroIsMainChar: true).OfType<KQ_AnimatableUnit>())
        {
            vUnit.ResetPOS(vTarget.Owner.Position);
            if (vUnit == m_vMainChar)
                BotResetPOS(vUnit.Owner.Position);
        }
    }

    public void ExecCutscene(KQ_ActionCutscene vAction, KQ_OBJBase? vHost)
    {
        LockMainCharCutscene();
        foreach (var iGroup in vAction.a_vGroups)
        {
            if (Mode is not PlunderMode || !PlunderMode.Directs(iGroup))
                Array.ForEach(Pick(iGroup), vSpawn => ExecCutscene(vSpawn, PositionOf(vHost)));
        }

        UnlockMainCharCutscene();
    }

    /// <summary>Only places the template that the row's unit names; that plays by itself.</summary>
    public void ExecCutscene(KQ_SpawnData vSpawn, Vector3 vHostPOS)
    {
        if (
            UnitOf(vSpawn) is not { } vRow
            || CreateOBJ(KQ_ResMGR.a_inst.Load<SceneObject>(vRow.a_strModel), m_vRoot3D).OrNull() is not { } vOBJ
        )
        {
            return;
        }

        vOBJ.LocalScale = new Vector3(vRow.a_fScale);
        vOBJ.Position = vSpawn.PickPOS(vHostPOS);
        vOBJ.Euler = vSpawn.a_vSpawnROT;
        ResetParticleSCALEs(vOBJ, vRow.a_fScale);
    }

    public void LockMainCharCutscene()
    {
        var vCutscene = m_vMainChar.OrNull()?.a_vCutsceneCtrl.OrNull();
        vCutscene?.ResetUseAnimEvent(false);
        vCutscene?.ReleaseCutscene();
    }

    public void UnlockMainCharCutscene() => m_vMainChar.OrNull()?.a_vCutsceneCtrl.OrNull()?.ResetUseAnimEvent(true);

    public void ResetTutorialStage(int iMessageGroupID, KQ_TutorialStageType eType)
    {
        if (CheckMsgCtrl().OrNull() is { } vMessage)
        {
            vMessage.a_eTYPE = eType;
            vMessage.a_vJoyStickCtrl = a_vJoystickCtrl;
            vMessage.InitMessage(iMessageGroupID);
        }

        m_vTaughtToMoveAt = eType == KQ_TutorialStageType.Tutorial_move ? m_vMainChar.OrNull()?.Owner.Position : null;
        ResetTutorialPad(eType, Hero);
    }

    public void ResetTutorialPad(KQ_TutorialStageType eType, KQ_CharacterDB? vDB)
    {
        for (
            var eSlot = (KQ_SkillSLOT)0;
            vDB != null && eSlot <= KQ_SkillSLOT.ancient_Active && m_vNetstick.CanUSE();
            eSlot++
        )
        {
            m_vNetstick.ResetTutorialPad(eType, eSlot, vDB.GetActiveCharSLOTSKILLs()[(int)eSlot]);
        }
    }

    /// <summary>The buffs with which a character has entered the room.</summary>
    public void SetCharBuff(long lUnitID, CC_BUFF? vBuffs)
    {
        if (vBuffs == null || FindCHAR(lUnitID).OrNull() is not { } vChar)
            return;

        foreach (var (iBuffID, iDuration) in vBuffs.m_vBuffIDs.Zip(vBuffs.m_iDurations))
            vChar.a_vBuffCMD.AddBuff(iBuffID, iDuration, 0);
    }

    private static Vector3 PositionOf(KQ_OBJBase? vHost) => vHost.OrNull()?.Owner.Position ?? Vector3.Zero;

    private static KQ_SpawnData[] Pick(int iGroupID) =>
        Level.GetData<KQ_SpawnGroupData>(KQ_ChartType.SpawnGroup, iGroupID)?.Pick() ?? [];

    /// <summary>The living units of the action's groups.</summary>
    private List<KQ_UnitBase> Living(KQ_ActionUnit vAction, bool bZeroIsMainChar)
    {
        List<KQ_UnitBase> vUnits = [];
        foreach (var iGroup in vAction.a_vGroups)
        {
            if (iGroup != 0 || !bZeroIsMainChar)
                vUnits.AddRange(GetAliveUnit<KQ_UnitBase>(iGroup) ?? []);
            else if (m_vMainChar.Exists())
                vUnits.Add(m_vMainChar);
        }

        return vUnits;
    }
}
