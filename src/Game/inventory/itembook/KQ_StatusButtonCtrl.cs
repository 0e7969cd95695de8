namespace Orvane.Game;

/// <summary>What a list of the item book chooses.</summary>
public enum KQ_StatusType
{
    grade,
    level,
    upgrade,
    count,
}

/// <summary>
/// One entry of a list of choices. Its template binds the handler that fits; a feature with another use adds its own.
/// </summary>
public partial class KQ_StatusButtonCtrl : KQ_SimpleComp
{
    [Needed]
    public Label m_vLabel = null!;
    public Sprite? m_vSprite;

    private string m_vstrKEY = "";

    [NotContent]
    public int a_iIndex { get; set; }

    [NotContent]
    public KQ_StatusType a_eStatusType { get; set; } = KQ_StatusType.count;

    /// <summary>In a picker: 0 category, 1 group, 2 set.</summary>
    [NotContent]
    public byte a_btType { get; set; }

    /// <summary>The popup that a choice closes.</summary>
    [NotContent]
    public SceneObject? a_vParent { get; set; }

    public Sprite? a_vSprite => m_vSprite;

    public void ResetLabel(string strFormat) => ResetFormatKEY(m_vLabel, m_vstrKEY = strFormat);

    public void ResetFormatLabel(string strFormat, int iIndex) =>
        ResetFormatKEY(m_vLabel, m_vstrKEY = strFormat, iIndex);

    public void ResetText(string strKey, params object?[] args) => ResetFormatKEY(m_vLabel, strKey, args);

    public void Onclick()
    {
        (CurrentScreen as KQ_ItemAtlasUI)?.SelectStatusButton(a_iIndex, a_eStatusType);
        a_vParent.OrNull()?.Find<ListView>().OrNull()?.Refresh();
    }

    public void OnClickCategoryGroupSet()
    {
        if (CurrentScreen is not ISetPickerScreen vPicking)
            return;

        vPicking.ResetSelectEquip(a_btType, a_iIndex);
        CurrentScreen?.DestroyUI(a_vParent);
    }

    /// <summary>Marks the entry of the category or group that the character's ancient force belongs to.</summary>
    public void CheckAncientICON()
    {
        if (!m_vSprite.Exists() || CurrentScreen is not ISetPickerScreen vScreen)
            return;

        bool bOwn =
            a_btType == 0
                ? vScreen.CheckCurrentAncientCategory(a_iIndex + 1)
                : vScreen.CheckCurrentAncientGroup(a_iIndex);
        m_vSprite.Owner.SetActive(bOwn);
        int iGroup = Account.GetCharacterDB()?.a_vAncientForce?.a_iSetGroupID ?? 0;
        if (bOwn && KQ_ItemGroupData.GetItemGroupData(iGroup) is { a_eElement: < KQ_ElementType.Count } vSet)
        {
            m_vSprite.SpriteName = KQ_ResMGR.GetSimpleAncientMarkICOM((int)vSet.a_eCategoryID - 1);
            m_vSprite.Colour = ColourTags.MakeReadable(KQ_ResMGR.GetElementColor(vSet.a_eElement));
        }
    }
}
