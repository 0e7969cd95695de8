namespace Orvane.Game;

/// <summary>The slot that a column of the skill screen fills.</summary>
public enum SkillSlotType
{
    none = -1,
    Active_TakeDown = 1,
    Active_Airborne = 2,
    Active_Stun = 3,
    Linked_TakeDown = 10,
    Linked_Airborne = 11,
    Linked_Stun = 12,
}

/// <summary>One column of the active or the linked page.</summary>
public class KQ_SkillGroupCtrl : KQ_SimpleComp
{
    public SkillSlotType m_vSkillSlotType = SkillSlotType.none;

    /// <summary>The heading, which shows whether the column is selected.</summary>
    [Needed]
    public Button m_vSelect = null!;

    /// <summary>One place for each skill.</summary>
    public KQ_SkillContent[] m_vSkillContent = [];

    /// <summary>In a linked column, the picture and the name of the active skill that it follows.</summary>
    public Sprite? m_vLeadIcon;

    public LocalizedLabel? m_vLeadName;

    private KQ_CharacterDB? m_vMainChar;
    private SkillSlotPage? m_vRoot;

    /// <summary>The skill of each place; none at all when the character has too few to fill them.</summary>
    public IReadOnlyList<KQ_CharSkillBase> a_vCharSkillBases { get; private set; } = [];

    private KQ_SkillGroup Group =>
        m_vSkillSlotType switch
        {
            SkillSlotType.none => KQ_SkillGroup.None,
            >= SkillSlotType.Linked_TakeDown => KQ_SkillGroup.Linked_TakeDown
                + (byte)(m_vSkillSlotType - SkillSlotType.Linked_TakeDown),
            _ => (KQ_SkillGroup)m_vSkillSlotType,
        };

    public void Reset(KQ_CharacterDB? vMainChar, SkillSlotPage vRoot)
    {
        (m_vMainChar, m_vRoot) = (vMainChar, vRoot);
        var vSkills = vMainChar?.GetBySkillGroups(Group) ?? [];
        a_vCharSkillBases = vSkills.Length < m_vSkillContent.Length ? [] : vSkills[..m_vSkillContent.Length];
    }

    public void Show(bool bSelected)
    {
        m_vSelect.Chosen = bSelected;
        for (int i = 0; i < m_vSkillContent.Length; i++)
            m_vSkillContent[i].UpdateSLOT(a_vCharSkillBases.ElementAtOrDefault(i), m_vRoot!);

        var eLeadSlot = KQ_SkillSLOT.skill_TakeDown + (byte)(m_vSkillSlotType - SkillSlotType.Linked_TakeDown);
        var vLead = (m_vMainChar?.GetSKILL(eLeadSlot) as KQ_CharSkillBase)?.a_vCharSkillData;
        m_vLeadIcon.OrNull()?.SpriteName = vLead?.a_strIconSprite;
        ResetLocalizeKEY(m_vLeadName, vLead?.a_strNameKey);
    }

    public void OnTap() => m_vRoot.OrNull()?.OnSeletItem(this);

    public void OnTapSlot(int iIndex) => m_vRoot.OrNull()?.OnSelectItemSlot(this, iIndex);
}
