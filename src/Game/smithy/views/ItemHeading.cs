namespace Orvane.Game;

/// <summary>The item at the top of a panel or result window of the smithy, with its name, grade and element.</summary>
public class ItemHeading : KQ_SimpleComp
{
    [Needed]
    public KQ_ItemCtrl m_vItemUI = null!;

    [Needed]
    public Label m_vItemName = null!;
    public Label? m_vItemElement;
    public Label? m_vGrade;

    /// <summary>Decorations that are shown in the colour of the item's grade.</summary>
    public Sprite[] m_vLights = [];

    /// <summary>Shows an item in a slot, or empties the slot if the item is null.</summary>
    public static void Fill(KQ_ItemCtrl vSlot, KQ_ItemBase? vItem)
    {
        vSlot.ResetToEmpty();
        vSlot.ResetITEM(vItem, KQ_InventoryIconType.big);
    }

    /// <summary>Plays all tweens of the object from the start.</summary>
    public static void PlayTweens(SceneObject vOBJ) => GetTweens(vOBJ).ForEach(vTween => vTween.Restart());

    /// <summary>Stops all tweens of the object, and moves it back to where they start.</summary>
    public static void ResetTweens(SceneObject vOBJ)
    {
        foreach (var vTween in GetTweens(vOBJ))
        {
            vTween.ResetToStart();
            vTween.Enabled = false;
        }
    }

    /// <summary>Shows the item, its name and grade, and its element in the colour of the element.</summary>
    public void Show(KQ_ItemBase vItem)
    {
        Fill(m_vItemUI, vItem);
        m_vItemName.Text = KQ_UIBase.GetNameWithReinforcement(vItem);
        m_vGrade.OrNull()?.Text = SmithyTexts.GetGradeName(vItem.a_eGrade);

        var eElement = vItem.GetElementType(bCostumeApplied: false);
        var vElementColour = KQ_ItemCtrl.GetElementTypeColor(eElement) with { A = 1 };
        m_vItemElement.OrNull()?.Text = SmithyTexts.GetElementName(eElement);
        m_vItemElement.OrNull()?.Colour = ColourTags.MakeReadable(vElementColour);

        var vGradeColour = ColourTags.MakeReadable(KQ_ResMGR.GetRatingColor(vItem.a_eGrade));
        foreach (var vLight in m_vLights)
            vLight.Colour = vGradeColour with { A = vLight.Colour.A };
    }

    private static List<Tween> GetTweens(SceneObject vOBJ) => [.. vOBJ.Components.ToArray().OfType<Tween>()];
}

/// <summary>Shows how much the player has of a resource, and how much is needed. Red if it is not enough.</summary>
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

    /// <param name="lNeeded">The amount that is needed.</param>
    public void Show(long lNeeded)
    {
        m_lNeeded = lNeeded;
        long lOwned = Account.GetResources(m_eResource);
        m_vIcon.SpriteName = KQ_ResourceData.GetIconKeyData(m_eResource);
        m_vIcon.Owner.Get<Tooltip>().OrNull()?.Text = KQ_ResourceData.GetNameKeyData(m_eResource) ?? "";
        ResetWealthK(m_vHeld, lOwned);
        m_vHeld.Colour = Theme.Colours[lOwned < lNeeded ? "danger" : "text1"];
        m_vNeeded.Text = $"/ {SmithyTexts.FormatAmount(lNeeded)}";
    }
}
