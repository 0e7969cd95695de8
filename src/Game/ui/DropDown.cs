namespace Orvane.Game;

/// <summary>A button that shows the selected choice. Pressing it opens a list with all choices.</summary>
public sealed class DropDown : Component
{
    [Needed]
    public Label? m_vCaption;

    /// <summary>Template for the rows of the list. If it is not set, the list uses its own.</summary>
    public SceneObject? m_vRow;

    private string[] m_vChoices = [];

    /// <summary>Runs when the player has selected another choice.</summary>
    public List<Callback> Changed { get; } = [];

    /// <summary>Index of the selected choice, or -1 for none.</summary>
    public int Index { get; private set; } = -1;

    /// <summary>Sets what the player can choose from, and selects one of the choices.</summary>
    /// <param name="vChoices">Text keys, or the texts themselves.</param>
    public void SetChoices(IEnumerable<string> vChoices, int iChosen = 0)
    {
        m_vChoices = [.. vChoices];
        Select(iChosen);
    }

    /// <summary>Selects a choice without running <see cref="Changed"/>.</summary>
    public void Select(int iIndex)
    {
        Index = iIndex >= 0 && iIndex < m_vChoices.Length ? iIndex : -1;
        m_vCaption.OrNull()?.Text = Index < 0 ? "" : Localization.Get(m_vChoices[Index]);
    }

    public void Open() => DropDownList.Open(Owner.Get<Widget>(), m_vChoices, Index, OnPicked, m_vRow);

    private void OnPicked(int iPicked)
    {
        if (iPicked == Index)
            return;

        Select(iPicked);
        Changed.Run();
    }
}

/// <summary>
/// The open list of a drop-down. It closes when the player selects a row, presses Escape or clicks beside the list.
/// </summary>
public sealed class DropDownList : Component
{
    [AssetName(typeof(SceneObject))]
    private const string Template = "Prefabs/UI/Common/popup_dropdown";

    // Longer lists are scrolled.
    private const int MostRows = 7;

    private const float Padding = 16;
    private const float Gap = 4;
    private const float LeastWidth = 200;

    /// <summary>The background of the list.</summary>
    [Needed]
    public Widget m_vPlate = null!;

    [Needed]
    public ListView m_vList = null!;

    private Action<int>? m_onPicked;

    /// <summary>Opens a list below a widget, or above it if there is no room below.</summary>
    /// <param name="vChoices">Text keys, or the texts themselves.</param>
    /// <param name="onPicked">Gets the index of the row that the player selects.</param>
    public static DropDownList? Open(
        Widget? vUnder,
        IReadOnlyList<string> vChoices,
        int iChosen,
        Action<int> onPicked,
        SceneObject? vRowTemplate = null
    )
    {
        if (!vUnder.Exists() || vChoices.Count == 0)
            return null;

        var vPopup = KQ_UIBase.a_vCurrentUI.OrNull()?.AddPopup<DropDownList>(Template);
        if (vPopup == null)
            return null;

        vPopup.m_onPicked = onPicked;
        vPopup.m_vList.Row = vRowTemplate.OrNull() ?? vPopup.m_vList.Row;
        vPopup.PlaceBelow(vUnder.ScreenBounds, vChoices.Count);
        vPopup.m_vList.Show(vChoices.Count, (Button vRow, int iIndex) =>
        {
            vRow.Caption.OrNull()?.Text = Localization.Get(vChoices[iIndex]);
            vRow.Chosen = iIndex == iChosen;
            vRow.Clicked.Clear();
            vRow.Clicked.Add(new Callback(vPopup, nameof(Pick), iIndex));
        });
        vPopup.m_vList.ScrollIntoView(Math.Max(0, iChosen));
        return vPopup;
    }

    public void Close() => KQ_UIBase.a_vCurrentUI.OrNull()?.DestroyUI(Owner);

    /// <summary>
    /// Makes the list as large as its rows need, and places it below a rectangle of the screen, or above it if there is
    /// no room below. <see cref="Open"/> does this already. Only popups that fill the list themselves call it.
    /// </summary>
    public void PlaceBelow(Rect vUnder, int iRows)
    {
        var fHeight = Math.Min(iRows, MostRows) * m_vList.Cell.Y + Padding;
        var vSize = new Vector2(MathF.Max(LeastWidth, vUnder.Width), fHeight);

        // Coordinates begin at the centre of the screen, and Y points up. The list stays on the screen if its centre is
        // no further away than this.
        var vMaxCentre = (Screen.Size - vSize) / 2 - new Vector2(Gap);
        var fBetweenCentres = (vUnder.Height + vSize.Y) / 2 + Gap;
        var bFitsBelow = vUnder.Centre.Y - fBetweenCentres >= -vMaxCentre.Y;
        var vCentre = vUnder.Centre + new Vector2(0, bFitsBelow ? -fBetweenCentres : fBetweenCentres);

        m_vPlate.Size = vSize;
        m_vPlate.Owner.Position = new Vector3(Vector2.Clamp(vCentre, -vMaxCentre, vMaxCentre), 0);
        m_vList.Scroll.Panel.OrNull()?.UpdateAnchor();
    }

    private void Pick(int iIndex)
    {
        Close();
        m_onPicked?.Invoke(iIndex);
    }
}
