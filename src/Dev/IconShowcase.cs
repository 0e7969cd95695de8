namespace Orvane.Dev;

/// <summary>The developers' scene "dev_icons": every kind of the icon widget with its name, a page at a time.</summary>
public sealed class IconShowcase : KQ_UIBase
{
    private const int KindsOnAPage = 40;

    /// <summary>The icon's template.</summary>
    [Needed]
    public SceneObject m_vIconSet = null!;

    /// <summary>Copied for each kind; it has the children "icon" and "caption".</summary>
    [Needed]
    public SceneObject m_vCell = null!;

    /// <summary>Holds the cells.</summary>
    [Needed]
    public Grid m_vCells = null!;

    public void ShowPage(int iPage)
    {
        m_vCells.Items.ForEach(vCell => vCell.Destroy());
        foreach (var eKind in Enum.GetValues<IMAGE_TYPE>().Skip(iPage * KindsOnAPage).Take(KindsOnAPage))
        {
            var vCell = m_vCell.Clone(m_vCells.Owner);
            vCell.SetActive(true);
            var vImage = KQ_IconCtrl.CreateImageCTRL(m_vIconSet, vCell.FindChild("icon")).OrNull()?.SetImage(eKind);
            ResetLocalizeKEY(vCell.FindChild("caption").OrNull()?.Get<LocalizedLabel>(), vImage?.m_NAME);
        }
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        ShowPage(0);
    }
}
