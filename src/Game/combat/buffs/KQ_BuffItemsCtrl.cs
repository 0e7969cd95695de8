namespace Orvane.Game;

/// <summary>A screen's row of the character's buffs, and of places for the ancient ones that could be had.</summary>
public class KQ_BuffItemsCtrl : KQ_Component, ILiveView
{
    /// <summary>The room for the icons.</summary>
    [Needed]
    public Panel m_vBuffMgrPanel = null!;

    /// <summary>Lays out the icons, which are its children.</summary>
    [Needed]
    public Grid m_vBuffMgrGrid = null!;

    private const int AncientSoul = (int)KQ_BuffID.AncientSoul;
    private const float Gap = 4;

    private readonly List<KQ_BuffItemCtrl> m_lstNoBuffItem = [];
    private readonly List<KQ_BuffItemCtrl> m_lstBuffItem = [];

    // What the screen has a place for. While the soul is with the hero, its buff stands there.
    private readonly HashSet<KQ_NoBuff> m_vPlaces = [];

    /// <summary>
    /// Shows what the character is known to have, so that the row is not empty until the service has answered.
    /// </summary>
    public void Init() => SyncUI();

    public void AddShownValues(ref StateHash hash) => hash.AddBuffs();

    public void Redraw()
    {
        SyncUI();
        foreach (var eType in m_vPlaces)
            AddNoBuffItem(eType);
    }

    public void SyncUI()
    {
        GetNoBuffItem(KQ_NoBuff.AncientSoul).OrNull()?.InitNoBuffItem(KQ_NoBuff.AncientSoul);
        m_lstBuffItem.ForEach(vItem => vItem.OrNull()?.Owner.Destroy());
        m_lstBuffItem.Clear();
        Account.GetCharacterDB()?.a_vBuffCMD.GetBuffIDList().ForEach(AddBuffItem);
    }

    public void AddBuffItem(int iBuffID)
    {
        if (iBuffID == AncientSoul)
            RemoveNoBuffItem(KQ_NoBuff.AncientSoul);

        RemoveBuffItem(iBuffID);
        AddTo(m_lstBuffItem).OrNull()?.InitBuffItem(iBuffID);
    }

    public void AddNoBuffItem(KQ_NoBuff eType)
    {
        m_vPlaces.Add(eType);
        if (eType == KQ_NoBuff.AncientSoul && ContainsBuffItem(AncientSoul))
            return;

        RemoveNoBuffItem(eType);
        AddTo(m_lstNoBuffItem).OrNull()?.InitNoBuffItem(eType);
    }

    public void RemoveBuffItem(int iBuffID) => GetBuffItem(iBuffID).OrNull()?.Owner.Destroy();

    public void RemoveNoBuffItem(KQ_NoBuff eType) => GetNoBuffItem(eType).OrNull()?.Owner.Destroy();

    public KQ_BuffItemCtrl? GetBuffItem(int iBuffID) =>
        m_lstBuffItem.Find(vItem => Stays(vItem) && vItem.a_iBuffID == iBuffID);

    public KQ_BuffItemCtrl? GetNoBuffItem(KQ_NoBuff eType) =>
        m_lstNoBuffItem.Find(vItem => Stays(vItem) && vItem.a_eNoBuff == eType);

    public bool ContainsBuffItem(int iBuffID) => GetBuffItem(iBuffID).Exists();

    public bool ContainsNoBuffItem(KQ_NoBuff eType) => GetNoBuffItem(eType).Exists();

    protected override void OnFrame()
    {
        base.OnFrame();
        Update(m_lstBuffItem);
        Update(m_lstNoBuffItem);

        // Only then, since it would also cut off the glow round an icon.
        m_vBuffMgrPanel.Clips =
            (m_lstBuffItem.Count + m_lstNoBuffItem.Count) * m_vBuffMgrGrid.Cell.X > m_vBuffMgrPanel.Width + Gap;
    }

    private static bool Stays(KQ_BuffItemCtrl vItem) => vItem.Exists() && !vItem.Owner.IsPendingDestroy;

    private static void Update(List<KQ_BuffItemCtrl> vItems)
    {
        vItems.RemoveAll(static vItem => !Stays(vItem));
        foreach (var vItem in vItems)
            vItem.OnUpdate();
    }

    private KQ_BuffItemCtrl? AddTo(List<KQ_BuffItemCtrl> vItems)
    {
        var vItem = CurrentScreen?.AddItem<KQ_BuffItemCtrl>(KQ_Constant.m_strBuffITEM, m_vBuffMgrGrid.Owner);
        if (vItem.Exists())
            vItems.Add(vItem);

        return vItem;
    }
}
