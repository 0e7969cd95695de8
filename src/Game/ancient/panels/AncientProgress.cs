namespace Orvane.Game;

/// <summary>A set's name and, for the applied one, its progress with what the player is about to add.</summary>
public class AncientProgress : KQ_SimpleComp
{
    [Needed]
    public Label m_vName = null!;

    [Needed]
    public TintTween m_vNameTween = null!;

    [Needed]
    public SceneObject m_vTrack = null!;

    /// <summary>What is reached, and what would be.</summary>
    public Sprite[] m_vAncientProgressBar = [];

    public void Show(int iGroupID, int iMoreParts, long lMoreTribute)
    {
        var vCharacter = Account.GetCharacterDB()!;
        var vSet = new LocalizedText(KQ_ItemGroupData.GetItemGroupData(iGroupID)?.a_strNameSetKey);
        bool bApplied = vCharacter.a_vAncientForce?.a_iSetGroupID == iGroupID;
        float fReached = vCharacter.GetAncientApplyingProgress(0, 0);
        float fPreview = vCharacter.GetAncientApplyingProgress(iMoreParts, lMoreTribute);
        if (bApplied)
            ResetFormatKEY(m_vName, "text_key_ui_my_ancient_force", vSet, fPreview);
        else
            ResetFormatKEY(m_vName, "text_key_ui_ancient_force_descendants", vSet);

        AncientProgressBar(bApplied, fReached, fPreview);
        m_vNameTween.Enabled = bApplied && iMoreParts + lMoreTribute > 0;
        if (!m_vNameTween.Enabled)
            m_vNameTween.ResetToStart();
    }

    private void AncientProgressBar(bool bShown, float fReached, float fPreview)
    {
        m_vTrack.SetActive(bShown);
        (m_vAncientProgressBar[0].Fill, m_vAncientProgressBar[1].Fill) = (fReached / 100, fPreview / 100);
    }
}

/// <summary>A picture, a name and a value: something that a skill needs, or one of its stats.</summary>
public class AncientLine : KQ_SimpleComp
{
    [Needed]
    public Sprite m_vIcon = null!;

    [Needed]
    public Label m_vName = null!,
        m_vValue = null!;

    /// <summary>The tick of a condition that is met, or the arrow of a stat that can rise.</summary>
    [Needed]
    public SceneObject m_vMark = null!;

    public void Show(string strIcon, string strNameKEY, bool bMarked)
    {
        m_vIcon.SpriteName = strIcon;
        ResetFormatKEY(m_vName, strNameKEY);
        m_vMark.SetActive(bMarked);
    }

    public void ShowCount(long lCount, long lOf) =>
        ResetFormatKEY(m_vValue, "text_key_ui_format_val_per_val", lCount, lOf);
}
