namespace Orvane.Game;

// Actions of the level script that concern the whole stage or several units. A unit performs the others by itself.
public partial class KQ_PlayUI
{
    /// <summary>Performs an action of the level script. Returns false if the action may not run now.</summary>
    /// <param name="vAction">The action.</param>
    /// <param name="vHost">The object that has triggered the action.</param>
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

    /// <summary>Performs an action on the units of some spawn groups, such as spawning or removing them.</summary>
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

    /// <summary>
    /// Kills all living units of the action's groups. An action without groups kills every spawned unit that belongs to
    /// a team.
    /// </summary>
    public void RemoveUNITs(KQ_ActionUnit vAction)
    {
        if (vAction.a_vGroups.IsEmpty)
            RemoveUNITs(KQ_RelationType.all, iGroupID: 0, bExceptRelationNone: true);

        foreach (var iGroup in vAction.a_vGroups)
            RemoveUNITs(KQ_RelationType.all, iGroup, bExceptRelationNone: false);
    }

    /// <summary>
    /// Kills all living units that were spawned by the level and have a certain relation to the main character.
    /// </summary>
    /// <param name="eRelation">Relation to the main character, such as enemy.</param>
    /// <param name="iGroupID">Spawn group, or 0 for all groups.</param>
    /// <param name="bExceptRelationNone">True to spare units without a team.</param>
    public void RemoveUNITs(KQ_RelationType eRelation, int iGroupID, bool bExceptRelationNone)
    {
        var vUnits = GetUnitList<KQ_UnitBase>(
            m_vMainChar,
            eRelation,
            iGroupID: iGroupID,
            bCheckAlive: true,
            bCheckSpawnGroup: true,
            bExceptRelationNone: bExceptRelationNone
        );
        foreach (var vUnit in vUnits ?? [])
            vUnit.Start(vUnit.OnDIE());
    }

    /// <summary>Gives the living units of the action's groups another set of AI rules.</summary>
    public void ChangeAI(KQ_ActionUnit vAction)
    {
        foreach (var vUnit in FindLivingUnits(vAction, bZeroIsMainChar: false))
            vUnit.ChangeAI(vAction, this);
    }

    /// <summary>Lets the living units of the action's groups use a skill.</summary>
    public void ExecSkill(KQ_ActionUnit vAction)
    {
        foreach (var vUnit in FindLivingUnits(vAction, bZeroIsMainChar: false).OfType<KQ_AnimatableUnit>())
            vUnit.InvokeSkill(vAction.a_iValue);
    }

    /// <summary>Sends units towards another unit, and lets them fight on their way.</summary>
    public void AutoHunt(KQ_ActionUnit vAction)
    {
        if (FindUnit<KQ_UnitBase>(vAction.a_iValue).OrNull() is not { } vTarget)
            return;

        foreach (var vUnit in FindLivingUnits(vAction, bZeroIsMainChar: true).OfType<KQ_AnimatableUnit>())
            vUnit.PickAutoTarget(vTarget.Owner.Position);
    }

    /// <summary>Moves units at once to the place of another unit. Companions follow the main character.</summary>
    public void TargetMove(KQ_ActionUnit vAction)
    {
        if (FindUnit<KQ_UnitBase>(vAction.a_iValue).OrNull() is not { } vTarget)
            return;

        foreach (var vUnit in FindLivingUnits(vAction, bZeroIsMainChar: true).OfType<KQ_AnimatableUnit>())
        {
            vUnit.ResetPOS(vTarget.Owner.Position);
            if (vUnit == m_vMainChar)
                BotResetPOS(vUnit.Owner.Position);
        }
    }

    /// <summary>Plays the cutscenes of the action's groups. A plunder plays its opening cutscenes itself.</summary>
    public void ExecCutscene(KQ_ActionCutscene vAction, KQ_OBJBase? vHost)
    {
        // Locking ends a cutscene that the hero's strongest skill plays. Otherwise, both would move the camera.
        LockMainCharCutscene();
        foreach (var iGroup in vAction.a_vGroups)
        {
            if (Mode is PlunderMode && PlunderMode.PlaysCutsceneItself(iGroup))
                continue;

            foreach (var vSpawn in PickSpawns(iGroup))
                ExecCutscene(vSpawn, PositionOf(vHost));
        }

        UnlockMainCharCutscene();
    }

    /// <summary>
    /// Places the model that a spawn row names. Such a model contains a cutscene, which starts by itself.
    /// </summary>
    public void ExecCutscene(KQ_SpawnData vSpawn, Vector3 vHostPOS)
    {
        if (FindUnitRow(vSpawn) is not { } vRow)
            return;

        var vTemplate = KQ_ResMGR.a_inst.Load<SceneObject>(vRow.a_strModel);
        if (CreateOBJ(vTemplate, m_vRoot3D).OrNull() is not { } vOBJ)
            return;

        vOBJ.LocalScale = new Vector3(vRow.a_fScale);
        vOBJ.Position = vSpawn.PickPOS(vHostPOS);
        vOBJ.Euler = vSpawn.a_vSpawnROT;
        ResetParticleSCALEs(vOBJ, vRow.a_fScale);
    }

    /// <summary>
    /// Stops the main character's own cutscene, and prevents their animations from starting another one.
    /// </summary>
    public void LockMainCharCutscene()
    {
        var vCutscene = m_vMainChar.OrNull()?.a_vCutsceneCtrl.OrNull();
        vCutscene?.ResetUseAnimEvent(bUse: false);
        vCutscene?.ReleaseCutscene();
    }

    /// <summary>Allows the main character's animations to start cutscenes again.</summary>
    public void UnlockMainCharCutscene() =>
        m_vMainChar.OrNull()?.a_vCutsceneCtrl.OrNull()?.ResetUseAnimEvent(bUse: true);

    /// <summary>Starts a lesson of the first stage: opens its explanation, and prepares the buttons for it.</summary>
    public void ResetTutorialStage(int iMessageGroupID, KQ_TutorialStageType eType)
    {
        OpenExplanation(iMessageGroupID, eType);
        ResetTutorialPad(eType, vDB: Hero);
    }

    private void OpenExplanation(int iMessageGroupID, KQ_TutorialStageType eType)
    {
        var vPopup = CheckMsgCtrl().OrNull();
        vPopup?.a_eTYPE = eType;
        vPopup?.a_vJoyStickCtrl = a_vJoystickCtrl;
        vPopup?.InitMessage(iMessageGroupID);
    }

    /// <summary>Locks or points out each skill button, as the lesson needs it.</summary>
    public void ResetTutorialPad(KQ_TutorialStageType eType, KQ_CharacterDB? vDB)
    {
        if (vDB == null || !m_vNetstick.CanUSE())
            return;

        for (var eSlot = (KQ_SkillSLOT)0; eSlot <= KQ_SkillSLOT.ancient_Active; eSlot++)
            m_vNetstick.ResetTutorialPad(eType, eSlot, vDB.GetActiveCharSLOTSKILLs()[(int)eSlot]);
    }

    /// <summary>Adds the buffs that another player's hero had when they entered the room.</summary>
    public void SetCharBuff(long lUnitID, CC_BUFF? vBuffs)
    {
        if (vBuffs == null || FindCHAR(lUnitID).OrNull() is not { } vChar)
            return;

        foreach (var (iBuffID, iDuration) in vBuffs.m_vBuffIDs.Zip(vBuffs.m_iDurations))
            vChar.a_vBuffCMD.AddBuff(iBuffID, iDuration, iCool: 0);
    }

    private static Vector3 PositionOf(KQ_OBJBase? vHost) => vHost.OrNull()?.Owner.Position ?? Vector3.Zero;

    /// <summary>
    /// Returns the spawn rows that a group uses this time. Groups can choose some of their rows at random.
    /// </summary>
    private static KQ_SpawnData[] PickSpawns(int iGroupID) =>
        Level.GetData<KQ_SpawnGroupData>(KQ_ChartType.SpawnGroup, iGroupID)?.Pick() ?? [];

    /// <summary>Returns the living units of the action's groups.</summary>
    /// <param name="vAction">The action.</param>
    /// <param name="bZeroIsMainChar">
    /// True if group 0 means the main character. False if it is a group like the others.
    /// </param>
    private List<KQ_UnitBase> FindLivingUnits(KQ_ActionUnit vAction, bool bZeroIsMainChar)
    {
        List<KQ_UnitBase> vUnits = [];
        foreach (var iGroup in vAction.a_vGroups)
        {
            var isMainChar = bZeroIsMainChar && iGroup == 0;
            if (!isMainChar)
                vUnits.AddRange(GetAliveUnit<KQ_UnitBase>(iGroup) ?? []);
            else if (m_vMainChar.Exists())
                vUnits.Add(m_vMainChar);
        }

        return vUnits;
    }
}
