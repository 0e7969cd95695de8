namespace Orvane.Game;

/// <summary>The button beside a resource that shows the player where to get more of it.</summary>
public class KQ_LinkResourceCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string m_strPopupUI = "Prefabs/UI/Common/popup_link_resource";

    /// <summary>The resource.</summary>
    public KQ_ResourceType m_eResourceType;

    private KQ_LinkResourceData? m_vData;

    /// <summary>
    /// Runs when the player clicks the button. Asks whether to go to the place where the resource is available, or
    /// lists the places if there are several.
    /// </summary>
    public void OnActivate()
    {
        var vList = GetList(m_eResourceType);
        if (vList is [var vOnly])
        {
            m_vData = vOnly;
            vOnly.ExecByMessageBox(CreateEventDelegate(this, nameof(OnButtonYes)));
        }
        else if (vList?.Count > 1)
        {
            OpenPopup(vList);
        }
    }

    /// <summary>Returns the places where a resource is available, or null if the table is not loaded.</summary>
    public List<KQ_LinkResourceData>? GetList(KQ_ResourceType eType)
    {
        var vRows = KQ_GlobalChartMGR.a_inst.GetRows<KQ_LinkResourceData>(KQ_ChartType.LinkResource).ToList();
        return vRows.Count == 0 ? null : vRows.FindAll(vRow => vRow.a_iResourceType == (int)eType);
    }

    public void OpenPopup(IReadOnlyList<KQ_LinkResourceData>? vList)
    {
        if (CurrentScreen is { } vScreen)
        {
            vScreen.CloseLinkResourcePopup();
            vScreen.a_vLinkResourcePopupCtrl = vScreen.AddPopup<KQ_LinkResourcePopupCtrl>(m_strPopupUI);
            vScreen.a_vLinkResourcePopupCtrl.OrNull()?.Activate(vList);
        }
    }

    public void OnButtonYes() => m_vData?.Exec();
}
