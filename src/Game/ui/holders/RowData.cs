namespace Orvane.Game;

/// <summary>A row of a simple list, with two texts and any data. A toggle selects it.</summary>
public class RowData : Component
{
    private const float Padding = 4;

    /// <summary>The widget whose height is the height of the row.</summary>
    public Widget? m_LayoutElement;

    /// <summary>Selects the row. The layout must call <see cref="OnSelectRowData"/> when it changes.</summary>
    public Toggle? m_SelectCtrl;

    /// <summary>The row's two texts.</summary>
    public Label? m_Head,
        m_Body;

    private Action<RowData>? m_vOnSelected;
    private object? m_data;

    public bool a_is_selected
    {
        get => m_SelectCtrl.OrNull()?.Value ?? false;
        set => Select(value);
    }

    public string? a_head
    {
        get => m_Head.OrNull()?.Text;
        set => m_Head.OrNull()?.Text = value ?? "";
    }

    public string? a_body
    {
        get => m_Body.OrNull()?.Text;
        set => m_Body.OrNull()?.Text = value ?? "";
    }

    /// <summary>Makes the row as high as the higher one of its texts.</summary>
    public void UpdateHeight()
    {
        var fHeadHeight = m_Head.OrNull()?.TextSize.Y ?? 0;
        var fBodyHeight = m_Body.OrNull()?.TextSize.Y ?? 0;
        m_LayoutElement.OrNull()?.Height = MathF.Max(fHeadHeight, fBodyHeight) + Padding;
    }

    public void AddSelectEvent(Action<RowData>? vListener) => m_vOnSelected += vListener;

    public void OnSelectRowData() => m_vOnSelected?.Invoke(this);

    public void SetData(object? vData) => m_data = vData;

    public T? GetData<T>()
        where T : class => m_data as T;

    /// <summary>Selects or deselects the row without calling the listeners.</summary>
    public void Select(bool bSelected) => m_SelectCtrl.OrNull()?.SetSilently(bSelected);
}
