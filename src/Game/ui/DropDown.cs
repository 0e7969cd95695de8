namespace Orvane.Game;

/// <summary>A button that shows one of several choices, and lists them all when it is pressed.</summary>
public sealed class DropDown : Component
{
    [Needed]
    public Label? m_vCaption;

    /// <summary>The template of the list's rows, where that is not the usual one.</summary>
    public SceneObject? m_vRow;

    private string[] m_vChoices = [];

    /// <summary>Run when the player has picked another choice.</summary>
    public List<Callback> Changed { get; } = [];

    /// <summary>The choice that is shown; -1 for none.</summary>
    public int Index { get; private set; } = -1;

    /// <param name="vChoices">Text keys, or the texts themselves.</param>
    public void Offer(IEnumerable<string> vChoices, int iChosen = 0)
    {
        m_vChoices = [.. vChoices];
        Choose(iChosen);
    }

    /// <summary>Shows that choice without running <see cref="Changed"/>.</summary>
    public void Choose(int iIndex)
    {
        Index = iIndex >= 0 && iIndex < m_vChoices.Length ? iIndex : -1;
        m_vCaption.OrNull()?.Text = Index < 0 ? "" : Localization.Get(m_vChoices[Index]);
    }

    public void Open() =>
        DropDownList.Open(
            Owner.Get<Widget>(),
            m_vChoices,
            Index,
            iPicked =>
            {
                if (iPicked == Index)
                    return;

                Choose(iPicked);
                Changed.Run();
            },
            m_vRow
        );
}

/// <summary>The open list of a drop-down. A pick, Escape and a click beside it close it.</summary>
public sealed class DropDownList : Component
{
    [AssetName(typeof(SceneObject))]
    private const string Template = "Prefabs/UI/Common/popup_dropdown";

    private const int MostRows = 7;
    private const float Padding = 16;
    private const float Gap = 4;
    private const float LeastWidth = 200;

    [Needed]
    public Widget m_vPlate = null!;

    [Needed]
    public ListView m_vList = null!;

    private Action<int>? m_onPicked;

    /// <summary>Opens a list under any widget, or above it where the screen ends.</summary>
    /// <param name="vChoices">Text keys, or the texts themselves.</param>
    public static DropDownList? Open(
        Widget? vUnder,
        IReadOnlyList<string> vChoices,
        int iChosen,
        Action<int> onPicked,
        SceneObject? vRowTemplate = null
    )
    {
        if (
            !vUnder.Exists()
            || vChoices.Count == 0
            || KQ_UIBase.a_vCurrentUI.OrNull()?.AddPopup<DropDownList>(Template) is not { } vPopup
        )
        {
            return null;
        }

        vPopup.m_onPicked = onPicked;
        vPopup.m_vList.Row = vRowTemplate.OrNull() ?? vPopup.m_vList.Row;
        vPopup.Place(vUnder.ScreenBounds, vChoices.Count);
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

    /// <summary>For a list with rows of its own, which its controller fills.</summary>
    public void Place(Rect vUnder, int iRows)
    {
        var vSize = new Vector2(
            MathF.Max(LeastWidth, vUnder.Width),
            Math.Min(iRows, MostRows) * m_vList.Cell.Y + Padding
        );
        var fOffset = (vUnder.Height + vSize.Y) / 2 + Gap;
        var vLimit = (Screen.Size - vSize) / 2 - new Vector2(Gap);
        var vCentre = vUnder.Centre + new Vector2(0, vUnder.Centre.Y - fOffset >= -vLimit.Y ? -fOffset : fOffset);
        m_vPlate.Size = vSize;
        m_vPlate.Owner.Position = new Vector3(Vector2.Clamp(vCentre, -vLimit, vLimit), 0);
        m_vList.Scroll.Panel.OrNull()?.UpdateAnchor();
    }

    private void Pick(int iIndex)
    {
        Close();
        m_onPicked?.Invoke(iIndex);
    }
}
