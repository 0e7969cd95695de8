namespace Orvane.Game;

/// <summary>
/// The item at the top of a smithy panel or of a result: its slot, name and element, in the light of its grade.
/// </summary>
public class ItemHeading : KQ_SimpleComp
{
    [Needed]
    public KQ_ItemCtrl m_vItemUI = null!;

    [Needed]
    public Label m_vItemName = null!;
    public Label? m_vItemElement;
    public Label? m_vGrade;

    /// <summary>These take the grade's colour.</summary>
    public Sprite[] m_vLights = [];

    /// <summary>Shows an item in a slot that takes no taps, or empties it.</summary>
    public static void Fill(KQ_ItemCtrl vSlot, KQ_ItemBase? vItem)
    {
        vSlot.ResetToEmpty();
        vSlot.ResetITEM(vItem, KQ_InventoryIconType.big);
    }

    /// <summary>Plays every tween of the object from its start.</summary>
    public static void Launch(SceneObject vOBJ) => TweensOf(vOBJ).ForEach(vTween => vTween.Restart());

    /// <summary>Stops them and puts the object back.</summary>
    public static void Rewind(SceneObject vOBJ) =>
        TweensOf(vOBJ)
            .ForEach(vTween =>
            {
                vTween.ResetToStart();
                vTween.Enabled = false;
            });

    public void Show(KQ_ItemBase vItem)
    {
        var (vColour, eElement) = (KQ_ResMGR.GetRatingColor(vItem.a_eGrade), vItem.GetElementType(false));
        Fill(m_vItemUI, vItem);
        m_vItemName.Text = KQ_UIBase.NameWithStep(vItem);
        m_vGrade.OrNull()?.Text = SmithyTexts.Grade(vItem.a_eGrade);
        m_vItemElement.OrNull()?.Text = SmithyTexts.Element(eElement);
        m_vItemElement
            .OrNull()
            ?.Colour = ColourTags.MakeReadable(KQ_ItemCtrl.GetElementTypeColor(eElement) with { A = 1 });
        foreach (var vLight in m_vLights)
            vLight.Colour = ColourTags.MakeReadable(vColour) with { A = vLight.Colour.A };
    }

    private static List<Tween> TweensOf(SceneObject vOBJ) => [.. vOBJ.Components.ToArray().OfType<Tween>()];
}

/// <summary>How much of a resource is held, beside how much is needed.</summary>
public class NeedCounter : KQ_SimpleComp, ILiveView
{
    public KQ_ResourceType m_eResource;

    [Needed]
    public Sprite m_vIcon = null!;

    [Needed]
    public Label m_vHeld = null!;

    [Needed]
    public Label m_vNeeded = null!;

    private long m_lNeeded;

    public void AddShownValues(ref StateHash hash) => hash.Add(Account.GetResources(m_eResource));

    public void Redraw() => Show(m_lNeeded);

    public void Show(long lNeeded)
    {
        m_lNeeded = lNeeded;
        long lHeld = Account.GetResources(m_eResource);
        m_vIcon.SpriteName = KQ_ResourceData.GetIconKeyData(m_eResource);
        m_vIcon.Owner.Get<Tooltip>().OrNull()?.Text = KQ_ResourceData.GetNameKeyData(m_eResource) ?? "";
        ResetWealthK(m_vHeld, lHeld);
        m_vHeld.Colour = Theme.Colours[lHeld < lNeeded ? "danger" : "text1"];
        m_vNeeded.Text = $"/ {SmithyTexts.Amount(lNeeded)}";
    }
}
