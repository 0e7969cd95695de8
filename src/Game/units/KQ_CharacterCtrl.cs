namespace Orvane.Game;

/// <summary>The unit of a player or a bot, in a fight or on show.</summary>
public partial class KQ_CharacterCtrl : KQ_MoveableUnit
{
    /// <summary>What a tap on the figure meets.</summary>
    public CapsuleCollider? m_vCharCapsuleCollider;

    /// <summary>The effects of the melee field's buffs, by buff type less 1.</summary>
    public SceneObject?[]? m_MeleeBuffFXs;

    private KQ_RelationType m_eRelationType;

    /// <summary>The buffs picked up in the stage; those that the service keeps are on the record.</summary>
    public KQ_BuffCMD a_vBuffCMD { get; } = new();

    /// <summary>The player has picked it in the list of a field.</summary>
    [NotContent]
    public bool a_bTarget { get; set; }

    public override int a_iAdvRate => 100;

    /// <summary>What it is to the player at this machine.</summary>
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

    public override float GetBuffOptionRate(KQ_BuffOptionType eOptionType, KQ_StatType eStatType) =>
        a_vBuffCMD.GetBuffOptionRate(eOptionType, eStatType)
        + (a_vCharacterDB?.a_vBuffCMD.GetBuffOptionRate(eOptionType, eStatType) ?? 0);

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

    /// <summary>The account has been loaded afresh, and this is the hero's record now.</summary>
    public void Follow(KQ_CharacterDB? vRecord)
    {
        m_vUnitBaseDB = vRecord;
        ResetGEARs();
    }

    public override void OnUPDATE()
    {
        base.OnUPDATE();
        a_vBuffCMD.UpdateBuffTimer();
    }

    /// <summary>A character stays where it fell, to be revived.</summary>
    public override void OnDEAD() { }

    public override bool OnEndSKILL()
    {
        if (!base.OnEndSKILL())
            return false;

        DoLinkedSKILL();
        return true;
    }

    public virtual void DoLinkedSKILL()
    {
        if (GetLinkedSkill(m_vActiveSkill) is { } vLinked)
            FollowWith(vLinked);
    }

    public virtual KQ_SkillBase? GetLinkedSkill(KQ_SkillBase? vSKILL) =>
        vSKILL?.GetSkillGROUP() is >= KQ_SkillGroup.TakeDown and <= KQ_SkillGroup.Stun and var eGroup
            ? a_vCharacterDB?.GetLinkedSkill((KQ_LinkedSkillSLOT)(eGroup - KQ_SkillGroup.TakeDown))
            : null;

    public override int GetCurrentAnimState() =>
        base.GetCurrentAnimState() is not m_iAnimNone and var iState ? iState : m_iActiveAnimState;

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

    /// <summary>It has stepped forward on the character screen.</summary>
    public virtual void OnEnterCHAR() => (KQ_UIBase.a_vCurrentUI as KQ_CharacterUI).OrNull()?.OnEnterCHAR();

    /// <summary>It is back at its seat.</summary>
    public virtual void OnExitCHAR() => (KQ_UIBase.a_vCurrentUI as KQ_CharacterUI).OrNull()?.OnExitCHAR(this);

    public bool HitTest(Ray vRay) =>
        m_vCharCapsuleCollider.OrNull()?.Raycast(vRay, float.PositiveInfinity, out _) == true;

    public IEnumerator InitCharInfor(Callback? vDelegate)
    {
        yield return Wait.EndOfFrame;
        ExecDelegate(vDelegate);
    }

    public virtual void ResetAnimation() => Enabled = false;

    public void OnMeleeBuffEffext(KQ_BuffData.Type eBuffType)
    {
        if (
            m_MeleeBuffFXs.At((int)eBuffType - 1).OrNull() is { } vTemplate
            && vTemplate.Get<KQ_TimerCtrl>().OrNull() is { a_bAutoStart: true } vTimer
            && vTimer.HasDestroyMethod()
        )
        {
            vTemplate.Clone(Owner);
        }
    }

    /// <summary>Those who only watch a melee go to a layer that the camera leaves out.</summary>
    public void Changelayers()
    {
        if (m_eMeleeBattleType == KQ_MeleeBattleType.NONE)
            return;

        var bFights = m_eMeleeBattleType == KQ_MeleeBattleType.Battle;
        m_vDynamicGaugeCtrl.OrNull()?.Owner.SetActive(bFights);
        Owner.SetLayerOfTree(bFights ? "Default" : "DefaultEX");
    }
}
