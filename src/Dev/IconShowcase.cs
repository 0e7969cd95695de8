namespace Orvane.Dev;

/// <summary>The screen of the scene "dev_icons", which shows all icons with their names, on several pages.</summary>
public sealed class IconShowcase : KQ_UIBase
{
    private const int IconsPerPage = 40;

    /// <summary>The template that can show any icon.</summary>
    [Needed]
    public SceneObject m_vIconSet = null!;

    /// <summary>Copied for each icon. Its children are called "icon" and "caption".</summary>
    [Needed]
    public SceneObject m_vCell = null!;

    /// <summary>Contains the copies of <see cref="m_vCell"/>.</summary>
    [Needed]
    public Grid m_vCells = null!;

    /// <summary>Replaces the icons with those of a page. The first page has the number 0.</summary>
    public void ShowPage(int iPage)
    {
        m_vCells.Items.ForEach(vCell => vCell.Destroy());
        foreach (var eKind in Enum.GetValues<IMAGE_TYPE>().Skip(iPage * IconsPerPage).Take(IconsPerPage))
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
