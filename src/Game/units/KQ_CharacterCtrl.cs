namespace Orvane.Game;

/// <summary>Unit of a hero, in a fight, in the town or in a menu. A player or the AI controls it.</summary>
public partial class KQ_CharacterCtrl : KQ_MoveableUnit
{
    /// <summary>Collider for clicks on the hero in menus.</summary>
    public CapsuleCollider? m_vCharCapsuleCollider;

    /// <summary>Effects of the buffs on the melee field. The index is the type of the buff minus 1.</summary>
    public SceneObject?[]? m_MeleeBuffFXs;

    private KQ_RelationType m_eRelationType;

    /// <summary>
    /// Buffs that the hero has picked up in the stage. Those from the service are in the hero's record.
    /// </summary>
    public KQ_BuffCMD a_vBuffCMD { get; } = new();

    /// <summary>True if the player has selected this hero in a field's list of players.</summary>
    [NotContent]
    public bool a_bTarget { get; set; }

    public override int a_iAdvRate => 100;

    /// <summary>Tells whether the hero is an ally or an enemy of this client's player.</summary>
    public override KQ_RelationType a_eRelationType
    {
        get => m_eRelationType;
        set
        {
            m_eRelationType = value;
            m_vDynamicGaugeCtrl.OrNull()?.a_eRelationType = value;
        }
    }

    public override KQ_RelationType GetRelationType() => m_eRelationType;

    public override float GetBuffOptionRate(KQ_BuffOptionType eOptionType, KQ_StatType eStatType)
    {
        var fFromStage = a_vBuffCMD.GetBuffOptionRate(eOptionType, eStatType);
        var fFromService = a_vCharacterDB?.a_vBuffCMD.GetBuffOptionRate(eOptionType, eStatType) ?? 0;
        return fFromStage + fFromService;
    }

    /// <summary>Sets up a new hero, and shows their gear.</summary>
    public override void ResetDB(
        KQ_UnitBaseDB? vDB,
        KQ_SpawnData? vSpawn,
        Vector3 vBasePOS,
        Vector3 vPOS,
        Vector3 vROT,
        int iSpawnAnimID,
        int iSpawnBlend
    )
    {
        base.ResetDB(vDB, vSpawn, vBasePOS, vPOS, vROT, iSpawnAnimID, iSpawnBlend);
        ResetGEARs();
    }

    public override void OnUPDATE()
    {
        base.OnUPDATE();
        a_vBuffCMD.UpdateBuffTimer();
    }

    /// <summary>Does nothing, because a dead hero stays in the stage until the revival.</summary>
    public override void OnDEAD() { }

    /// <summary>Called when a skill ends. If no other step follows, the linked skill does.</summary>
    public override bool OnEndSKILL()
    {
        if (!base.OnEndSKILL())
            return false;

        DoLinkedSKILL();
        return true;
    }

    public virtual void DoLinkedSKILL()
    {
        if (GetLinkedSkill(m_vActiveSkill) is { } vLinkedSkill)
            ChooseFollowUp(vLinkedSkill);
    }

    /// <summary>
    /// Returns the skill that the player has linked to another one, or null. Only the three skills of the hero's class
    /// can have one.
    /// </summary>
    public virtual KQ_SkillBase? GetLinkedSkill(KQ_SkillBase? vSKILL)
    {
        var eGroup = vSKILL?.GetSkillGROUP() ?? KQ_SkillGroup.None;
        if (eGroup is < KQ_SkillGroup.TakeDown or > KQ_SkillGroup.Stun)
            return null;

        var eSlot = (KQ_LinkedSkillSLOT)(eGroup - KQ_SkillGroup.TakeDown);
        return a_vCharacterDB?.GetLinkedSkill(eSlot);
    }

    public override int GetCurrentAnimState()
    {
        var iState = base.GetCurrentAnimState();
        return iState != m_iAnimNone ? iState : m_iActiveAnimState;
    }

    public override void OnChangeActiveAnimState(int iActiveAnimState)
    {
        base.OnChangeActiveAnimState(iActiveAnimState);
        if (IsPowerHit(iActiveAnimState))
            Spectators.Cheer(CheerReason.Hit);
    }

    public override void OnChangeLazeAnimState(int iLazeAnimState)
    {
        if (m_iLazeAnimState == m_iAnimUIExit)
            OnExitCHAR();
        else if (m_iLazeAnimState == m_iAnimUIEnter)
            OnEnterCHAR();

        base.OnChangeLazeAnimState(iLazeAnimState);
    }

    /// <summary>Called when the hero has stepped forward on the character screen.</summary>
    public virtual void OnEnterCHAR() => (KQ_UIBase.a_vCurrentUI as KQ_CharacterUI).OrNull()?.OnEnterCHAR();

    /// <summary>Called when the hero has sat down again on the character screen.</summary>
    public virtual void OnExitCHAR() => (KQ_UIBase.a_vCurrentUI as KQ_CharacterUI).OrNull()?.OnExitCHAR(this);

    /// <summary>Returns true if a ray, such as that of a click, hits the hero.</summary>
    public bool HitTest(Ray vRay) =>
        m_vCharCapsuleCollider.OrNull()?.Raycast(vRay, float.PositiveInfinity, out _) == true;

    /// <summary>Runs a callback at the end of the frame.</summary>
    public IEnumerator InitCharInfor(Callback? vDelegate)
    {
        yield return Wait.EndOfFrame;
        ExecDelegate(vDelegate);
    }

    public virtual void ResetAnimation() => Enabled = false;

    /// <summary>Plays the effect of a buff on the melee field. The effect must remove itself.</summary>
    public void OnMeleeBuffEffext(KQ_BuffData.Type eBuffType)
    {
        var vTemplate = m_MeleeBuffFXs.At((int)eBuffType - 1).OrNull();
        if (vTemplate?.Get<KQ_TimerCtrl>().OrNull() is { a_bAutoStart: true } vTimer && vTimer.HasDestroyMethod())
            vTemplate.Clone(Owner);
    }

    /// <summary>
    /// Shows the hero if they fight on the melee field, and hides them if they only watch. The camera doesn't draw the
    /// second layer.
    /// </summary>
    public void Changelayers()
    {
        if (m_eMeleeBattleType == KQ_MeleeBattleType.NONE)
            return;

        var isFighting = m_eMeleeBattleType == KQ_MeleeBattleType.Battle;
        m_vDynamicGaugeCtrl.OrNull()?.Owner.SetActive(isFighting);
        Owner.SetLayerOfTree(isFighting ? "Default" : "DefaultEX");
    }
}
