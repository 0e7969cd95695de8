namespace Orvane.Game;

/// <summary>
/// Row of buff icons on a screen. It shows the hero's active buffs, and grey icons of ancient buffs that the hero
/// doesn't have.
/// </summary>
public class KQ_BuffItemsCtrl : KQ_Component, ILiveView
{
    /// <summary>Area of the icons. It clips them if they don't fit.</summary>
    [Needed]
    public Panel m_vBuffMgrPanel = null!;

    /// <summary>Parent of the icons.</summary>
    [Needed]
    public Grid m_vBuffMgrGrid = null!;

    private const int AncientSoul = (int)KQ_BuffID.AncientSoul;

    /// <summary>Distance between two icons.</summary>
    private const float Gap = 4;

    private readonly List<KQ_BuffItemCtrl> m_lstNoBuffItem = [];
    private readonly List<KQ_BuffItemCtrl> m_lstBuffItem = [];

    /// <summary>Ancient buffs that this screen shows in grey if the hero doesn't have them.</summary>
    private readonly HashSet<KQ_NoBuff> m_vGreyBuffs = [];

    /// <summary>Shows the buffs that are known already. The service sends the current ones later.</summary>
    public void Init() => SyncUI();

    public void AddShownValues(ref StateHash hash) => hash.AddBuffs();

    public void Redraw()
    {
        SyncUI();
        foreach (var eType in m_vGreyBuffs)
            AddNoBuffItem(eType);
    }

    /// <summary>Replaces the icons of the active buffs.</summary>
    public void SyncUI()
    {
        GetNoBuffItem(KQ_NoBuff.AncientSoul).OrNull()?.InitNoBuffItem(KQ_NoBuff.AncientSoul);
        foreach (var vItem in m_lstBuffItem)
            vItem.OrNull()?.Owner.Destroy();

        m_lstBuffItem.Clear();
        foreach (var iBuffID in Account.GetCharacterDB()?.a_vBuffCMD.GetBuffIDList() ?? [])
            AddBuffItem(iBuffID);
    }

    /// <summary>Adds the icon of an active buff, and removes its old icon.</summary>
    public void AddBuffItem(int iBuffID)
    {
        if (iBuffID == AncientSoul)
            RemoveNoBuffItem(KQ_NoBuff.AncientSoul);

        RemoveBuffItem(iBuffID);
        CreateIcon(m_lstBuffItem).OrNull()?.InitBuffItem(iBuffID);
    }

    /// <summary>
    /// Adds the grey icon of an ancient buff. While the hero has the ancient soul, the icon of the active buff is shown
    /// instead.
    /// </summary>
    public void AddNoBuffItem(KQ_NoBuff eType)
    {
        m_vGreyBuffs.Add(eType);
        if (eType == KQ_NoBuff.AncientSoul && ContainsBuffItem(AncientSoul))
            return;

        RemoveNoBuffItem(eType);
        CreateIcon(m_lstNoBuffItem).OrNull()?.InitNoBuffItem(eType);
    }

    public void RemoveBuffItem(int iBuffID) => GetBuffItem(iBuffID).OrNull()?.Owner.Destroy();

    public void RemoveNoBuffItem(KQ_NoBuff eType) => GetNoBuffItem(eType).OrNull()?.Owner.Destroy();

    public KQ_BuffItemCtrl? GetBuffItem(int iBuffID) =>
        m_lstBuffItem.Find(vItem => IsKept(vItem) && vItem.a_iBuffID == iBuffID);

    public KQ_BuffItemCtrl? GetNoBuffItem(KQ_NoBuff eType) =>
        m_lstNoBuffItem.Find(vItem => IsKept(vItem) && vItem.a_eNoBuff == eType);

    public bool ContainsBuffItem(int iBuffID) => GetBuffItem(iBuffID).Exists();

    public bool ContainsNoBuffItem(KQ_NoBuff eType) => GetNoBuffItem(eType).Exists();

    protected override void OnFrame()
    {
        base.OnFrame();
        UpdateIcons(m_lstBuffItem);
        UpdateIcons(m_lstNoBuffItem);

        // Clip only if the icons don't fit, because clipping also cuts off the glow around an icon.
        var iIconCount = m_lstBuffItem.Count + m_lstNoBuffItem.Count;
        m_vBuffMgrPanel.Clips = iIconCount * m_vBuffMgrGrid.Cell.X > m_vBuffMgrPanel.Width + Gap;
    }

    /// <summary>Returns false if the icon has been destroyed, or will be at the end of the frame.</summary>
    private static bool IsKept(KQ_BuffItemCtrl vItem) => vItem.Exists() && !vItem.Owner.IsPendingDestroy;

    private static void UpdateIcons(List<KQ_BuffItemCtrl> vItems)
    {
        vItems.RemoveAll(static vItem => !IsKept(vItem));
        foreach (var vItem in vItems)
            vItem.OnUpdate();
    }

    private KQ_BuffItemCtrl? CreateIcon(List<KQ_BuffItemCtrl> vItems)
    {
        var vItem = CurrentScreen?.AddItem<KQ_BuffItemCtrl>(KQ_Constant.m_strBuffITEM, m_vBuffMgrGrid.Owner);
        if (vItem.Exists())
            vItems.Add(vItem);

        return vItem;
    }
}
