namespace Orvane.Game;

/// <summary>Slots for which the skill screen has a column.</summary>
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

/// <summary>
/// Column of the skill screen for one slot. It shows the active or linked skills that the player can equip in this
/// slot.
/// </summary>
public class KQ_SkillGroupCtrl : KQ_SimpleComp
{
    public SkillSlotType m_vSkillSlotType = SkillSlotType.none;

    /// <summary>Title of the column. Highlighted while the column is selected.</summary>
    [Needed]
    public Button m_vSelect = null!;

    /// <summary>Cards of the skills.</summary>
    public KQ_SkillContent[] m_vSkillContent = [];

    /// <summary>In a column for linked skills: picture of the active skill that the linked skill follows.</summary>
    public Sprite? m_vLeadIcon;

    /// <summary>Name of that active skill.</summary>
    public LocalizedLabel? m_vLeadName;

    private KQ_CharacterDB? m_vMainChar;
    private SkillSlotPage? m_vPage;

    /// <summary>Skills on the cards. Empty if the hero has fewer skills than there are cards.</summary>
    public IReadOnlyList<KQ_CharSkillBase> a_vCharSkillBases { get; private set; } = [];

    /// <summary>The skill group that belongs to the slot.</summary>
    private KQ_SkillGroup Group
    {
        get
        {
            if (m_vSkillSlotType == SkillSlotType.none)
                return KQ_SkillGroup.None;

            if (m_vSkillSlotType < SkillSlotType.Linked_TakeDown)
                return (KQ_SkillGroup)m_vSkillSlotType;

            var iLinkedSlot = m_vSkillSlotType - SkillSlotType.Linked_TakeDown;
            return KQ_SkillGroup.Linked_TakeDown + (byte)iLinkedSlot;
        }
    }

    /// <summary>Reads the skills of the hero that belong into this column.</summary>
    public void Reset(KQ_CharacterDB? vMainChar, SkillSlotPage vPage)
    {
        m_vMainChar = vMainChar;
        m_vPage = vPage;

        var vSkills = vMainChar?.GetBySkillGroups(Group) ?? [];
        var bHasEnough = vSkills.Length >= m_vSkillContent.Length;
        a_vCharSkillBases = bHasEnough ? vSkills[..m_vSkillContent.Length] : [];
    }

    /// <summary>Shows the skills, and above a linked skill the active skill that it follows.</summary>
    public void Show(bool bSelected)
    {
        m_vSelect.Chosen = bSelected;
        for (var i = 0; i < m_vSkillContent.Length; i++)
            m_vSkillContent[i].UpdateSLOT(a_vCharSkillBases.ElementAtOrDefault(i), m_vPage!);

        // Only columns for linked skills have these two widgets.
        var eActiveSlot = KQ_SkillSLOT.skill_TakeDown + (byte)(m_vSkillSlotType - SkillSlotType.Linked_TakeDown);
        var vActiveRow = (m_vMainChar?.GetSKILL(eActiveSlot) as KQ_CharSkillBase)?.a_vCharSkillData;
        m_vLeadIcon.OrNull()?.SpriteName = vActiveRow?.a_strIconSprite;
        ResetLocalizeKEY(m_vLeadName, vActiveRow?.a_strNameKey);
    }

    /// <summary>Called when the player presses the title.</summary>
    public void OnTap() => m_vPage.OrNull()?.OnSeletItem(this);

    /// <summary>Called when the player presses a card.</summary>
    public void OnTapSlot(int iIndex) => m_vPage.OrNull()?.OnSelectItemSlot(this, iIndex);
}
