namespace Orvane.Game;

/// <summary>
/// Page with a column for each slot. A column contains the skills that the player can equip in its slot.
/// </summary>
public abstract class SkillSlotPage : SkillPage
{
    /// <summary>Columns in the order of their slots.</summary>
    public KQ_SkillGroupCtrl[] m_vSKILLGROUP = [];

    /// <summary>Index of the column that is selected when the page opens.</summary>
    public int m_iInitSelectSlotIndex;

    private KQ_SkillGroupCtrl? m_vSelectedColumn;

    protected override bool CanImproveAny =>
        m_vSKILLGROUP.Any(vColumn =>
            vColumn.a_vCharSkillBases.Any(vSkill => KQ_SkillContent.CanImprove(vSkill, CharLevel))
        );

    public override void InitSkillData(KQ_TopMenuCtrl? vTopmenu)
    {
        base.InitSkillData(vTopmenu);
        foreach (var vColumn in m_vSKILLGROUP)
            vColumn.Reset(m_vMainChar, this);
    }

    public override void ResetComponent()
    {
        m_vSelectedColumn = null;
        var iColumn = Math.Clamp(m_iInitSelectSlotIndex, 0, m_vSKILLGROUP.Length - 1);
        OnSeletItem(m_vSKILLGROUP[iColumn]);
    }

    /// <summary>
    /// Selects a column and its equipped skill. If none is equipped, this is the first learned skill, or none.
    /// </summary>
    public void OnSeletItem(KQ_SkillGroupCtrl vColumn)
    {
        if (vColumn == m_vSelectedColumn)
            return;

        m_vSelectedColumn = vColumn;
        var vSkills = vColumn.a_vCharSkillBases;
        var vEquipped = vSkills.FirstOrDefault(IsEquipped);
        Select(vEquipped ?? vSkills.FirstOrDefault(vSkill => vSkill.a_IsLearning));
    }

    /// <summary>Selects a skill and its column.</summary>
    /// <param name="iIndex">Index of the skill's card in the column.</param>
    public void OnSelectItemSlot(KQ_SkillGroupCtrl vColumn, int iIndex)
    {
        var vSkill = vColumn.a_vCharSkillBases.ElementAtOrDefault(iIndex);
        if (vSkill == null)
            return;

        // A second press on the same skill leads on to what the player can do with it.
        if (vSkill == a_vCharSkillBase)
        {
            MoveFocusToNextStep();
            return;
        }

        m_vSelectedColumn = vColumn;
        Select(vSkill);
    }

    public void OnSelectItemSlot1(KQ_SkillGroupCtrl vColumn) => OnSelectItemSlot(vColumn, 0);

    public void OnSelectItemSlot2(KQ_SkillGroupCtrl vColumn) => OnSelectItemSlot(vColumn, 1);

    protected override void ShowSkills()
    {
        foreach (var vColumn in m_vSKILLGROUP)
            vColumn.Show(vColumn == m_vSelectedColumn);
    }
}

/// <summary>
/// Page of the active skills. Their slots are never empty: a skill can only be replaced by another one.
/// </summary>
public class KQ_SkillComponent_Active : SkillSlotPage
{
    public override void OnEQUIP()
    {
        if (ChangeableSkill is { a_IsLearning: true } vSkill && !IsEquipped(vSkill))
            SendWithButtonsLocked(Account.DoAPI_SKILL_EQUIP(vSkill, isEquip: true));
    }
}

/// <summary>Page of the linked skills, which can follow an active skill. The player can also remove them.</summary>
public class KQ_SkillComponent_Linked : SkillSlotPage
{
    public override void OnEQUIP()
    {
        if (ChangeableSkill is { a_IsLearning: true } vSkill)
            SendWithButtonsLocked(Account.DoAPI_SKILL_EQUIP(vSkill, isEquip: !IsEquipped(vSkill)));
    }
}
