namespace Orvane.Game;

/// <summary>A page of three columns, one for each slot, with the skills that may go into it.</summary>
public abstract class SkillSlotPage : SkillPage
{
    /// <summary>The columns, in the order of their slots.</summary>
    public KQ_SkillGroupCtrl[] m_vSKILLGROUP = [];

    /// <summary>The column that is selected when the page opens.</summary>
    public int m_iInitSelectSlotIndex;

    private KQ_SkillGroupCtrl? m_vCurrSKILLGROUP;

    protected override bool HasMark =>
        m_vSKILLGROUP.Any(vGroup => vGroup.a_vCharSkillBases.Any(vSkill => KQ_SkillContent.HasMark(vSkill, CharLevel)));

    public override void InitSkillData(KQ_TopMenuCtrl? vTopmenu)
    {
        base.InitSkillData(vTopmenu);
        foreach (var vGroup in m_vSKILLGROUP)
            vGroup.Reset(m_vMainChar, this);
    }

    public override void ResetComponent()
    {
        m_vCurrSKILLGROUP = null;
        OnSeletItem(m_vSKILLGROUP[Math.Clamp(m_iInitSelectSlotIndex, 0, m_vSKILLGROUP.Length - 1)]);
    }

    /// <summary>Selects a column, and in it the equipped skill, else the first learned one, else none.</summary>
    public void OnSeletItem(KQ_SkillGroupCtrl vGroup)
    {
        if (vGroup == m_vCurrSKILLGROUP)
            return;

        m_vCurrSKILLGROUP = vGroup;
        var vSkills = vGroup.a_vCharSkillBases;
        Select(vSkills.FirstOrDefault(IsEquipped) ?? vSkills.FirstOrDefault(vSkill => vSkill.a_IsLearning));
    }

    public void OnSelectItemSlot(KQ_SkillGroupCtrl vGroup, int iIndex)
    {
        if (vGroup.a_vCharSkillBases.ElementAtOrDefault(iIndex) is not { } vSkill || vSkill == a_vCharSkillBase)
            return;

        m_vCurrSKILLGROUP = vGroup;
        Select(vSkill);
    }

    public void OnSelectItemSlot1(KQ_SkillGroupCtrl vGroup) => OnSelectItemSlot(vGroup, 0);

    public void OnSelectItemSlot2(KQ_SkillGroupCtrl vGroup) => OnSelectItemSlot(vGroup, 1);

    protected override void ShowSkills()
    {
        foreach (var vGroup in m_vSKILLGROUP)
            vGroup.Show(vGroup == m_vCurrSKILLGROUP);
    }
}

/// <summary>The active skills. A slot is never empty: one skill takes the other's place.</summary>
public class KQ_SkillComponent_Active : SkillSlotPage
{
    public override void OnEQUIP()
    {
        if (Target is { a_IsLearning: true } vSkill && !IsEquipped(vSkill))
            Request(Account.DoAPI_SKILL_EQUIP(vSkill, true));
    }
}

/// <summary>The skills that follow up an active one; they can also be taken off.</summary>
public class KQ_SkillComponent_Linked : SkillSlotPage
{
    public override void OnEQUIP()
    {
        if (Target is { a_IsLearning: true } vSkill)
            Request(Account.DoAPI_SKILL_EQUIP(vSkill, !IsEquipped(vSkill)));
    }
}
