namespace Orvane.Game;

/// <summary>The list of places where a resource is available.</summary>
public class KQ_LinkResourcePopupCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string m_strItemUI = "Prefabs/UI/Common/ui_link_resource_item";

    /// <summary>Scrolls the rows.</summary>
    public ScrollView? m_vScrollView;

    /// <summary>The parent of the rows.</summary>
    public Grid? m_vGrid;

    public void Activate(IReadOnlyList<KQ_LinkResourceData>? vList)
    {
        Owner.SetActive(true);
        if (vList != null)
            CreateList(vList);
    }

    /// <summary>Lists the places where the player can get a resource.</summary>
    public void CreateList(IReadOnlyList<KQ_LinkResourceData> vList)
    {
        if (!m_vGrid.Exists())
            return;

        foreach (var vData in vList)
        {
            var vRow = CurrentScreen?.AddItem<KQ_LinkResourceItemCtrl>(m_strItemUI, m_vGrid.Owner);
            if (!vRow.Exists())
                return;

            vRow.ResetItem(vData);
        }

        m_vGrid.RepositionNow();
        m_vScrollView.OrNull()?.ResetToStart();
    }
}
