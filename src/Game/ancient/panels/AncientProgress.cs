namespace Orvane.Game;

/// <summary>
/// Shows the name of an ancient set. For the set that the player has selected, also shows the progress, and how it
/// would change.
/// </summary>
public class AncientProgress : KQ_SimpleComp
{
    [Needed]
    public Label m_vName = null!;

    /// <summary>Lets the name pulse while the progress would change.</summary>
    [Needed]
    public TintTween m_vNameTween = null!;

    /// <summary>Parent of the progress bar.</summary>
    [Needed]
    public SceneObject m_vTrack = null!;

    /// <summary>[0] the progress now, [1] the progress as it would be.</summary>
    public Sprite[] m_vAncientProgressBar = [];

    /// <summary>
    /// Shows the name of a set. For the selected one, also shows the progress, and how the player's choice would change
    /// it.
    /// </summary>
    /// <param name="iMoreParts">Items that the player has selected to register.</param>
    /// <param name="lMoreTribute">Tributes that the player has chosen to offer.</param>
    public void Show(int iGroupID, int iMoreParts, long lMoreTribute)
    {
        var vHero = Account.GetCharacterDB()!;
        var vSetName = new LocalizedText(KQ_ItemGroupData.GetItemGroupData(iGroupID)?.a_strNameSetKey);
        var isSelectedSet = vHero.a_vAncientForce?.a_iSetGroupID == iGroupID;
        var fPercent = vHero.GetAncientApplyingProgress(iExtraItems: 0, lExtraTribute: 0);
        var fNewPercent = vHero.GetAncientApplyingProgress(iMoreParts, lMoreTribute);
        if (isSelectedSet)
            ResetFormatKEY(m_vName, "text_key_ui_my_ancient_force", vSetName, fNewPercent);
        else
            ResetFormatKEY(m_vName, "text_key_ui_ancient_force_descendants", vSetName);

        AncientProgressBar(isSelectedSet, fPercent, fNewPercent);

        // The name pulses while the player's choice would change the progress.
        var isChanging = isSelectedSet && iMoreParts + lMoreTribute > 0;
        m_vNameTween.Enabled = isChanging;
        if (!isChanging)
            m_vNameTween.ResetToStart();
    }

    private void AncientProgressBar(bool bShown, float fPercent, float fNewPercent)
    {
        m_vTrack.SetActive(bShown);
        m_vAncientProgressBar[0].Fill = fPercent / 100;
        m_vAncientProgressBar[1].Fill = fNewPercent / 100;
    }
}

/// <summary>Line with a picture, a name and a value. Used for conditions and stats of ancient skills.</summary>
public class AncientLine : KQ_SimpleComp
{
    [Needed]
    public Sprite m_vIcon = null!;

    [Needed]
    public Label m_vName = null!,
        m_vValue = null!;

    /// <summary>A tick for a condition that is met, or an arrow for a stat that the player can level up.</summary>
    [Needed]
    public SceneObject m_vMark = null!;

    public void Show(string strIcon, string strNameKEY, bool bMarked)
    {
        m_vIcon.SpriteName = strIcon;
        ResetFormatKEY(m_vName, strNameKEY);
        m_vMark.SetActive(bMarked);
    }

    /// <summary>Shows the value as "3 / 10".</summary>
    public void ShowCount(long lCount, long lMaximum) =>
        ResetFormatKEY(m_vValue, "text_key_ui_format_val_per_val", lCount, lMaximum);
}
