namespace Orvane.Game;

/// <summary>
/// One place in the list of where to get a resource: its name, the keys that the player has for it, and the way there.
/// </summary>
public class KQ_LinkResourceItemCtrl : ModeRow
{
    /// <summary>In the order of <see cref="KQ_Label"/>. The maximum and the count start hidden.</summary>
    public Label?[]? m_vLabel;

    /// <summary>In the order of <see cref="KQ_Sprite"/>. The key's icon starts hidden.</summary>
    public Sprite?[]? m_vSprite;

    /// <summary>The picture of each kind of stage. The layout's own stays for the shop.</summary>
    [AssetName(typeof(Drawing))]
    public string[] m_vStagePictures = [];

    private KQ_LinkResourceData? m_vData;

    public enum KQ_Label
    {
        title,
        max,
        count_resource,
        button,
    }

    public enum KQ_Sprite
    {
        icon_resource,
        place,
    }

    public Label? GetLabel(KQ_Label eLabel) => m_vLabel.At((int)eLabel);

    public Sprite? GetSprite(KQ_Sprite eSprite) => m_vSprite.At((int)eSprite);

    public void ResetItem(KQ_LinkResourceData? vData)
    {
        if (vData == null)
            return;

        m_vData = vData;
        ShowMove(GetLabel(KQ_Label.button), vData.a_eStageType);
        if (vData.a_iShopTabType >= 0)
        {
            ResetFormatKEY(GetLabel(KQ_Label.title), KQ_LinkResourceData.m_strShopKEY);
            return;
        }

        ResetFormatKEY(GetLabel(KQ_Label.title), KQ_StageData.GetTitleKey(vData.a_eStageType));
        GetSprite(KQ_Sprite.place).OrNull()?.SpriteName = m_vStagePictures.ElementAtOrDefault(vData.a_iStageType);
        ResetLabel(vData.a_eStageType);
    }

    public override void Redraw() => ResetItem(m_vData);

    public void ResetLabel(KQ_StageType eType)
    {
        if (DungeonKeyOf(eType) is { } eKey)
            SetContentsKey(eKey);
    }

    public void SetContentsKey(KQ_ResourceType eType) =>
        ShowKeys(eType, GetSprite(KQ_Sprite.icon_resource), GetLabel(KQ_Label.count_resource), GetLabel(KQ_Label.max));

    public void OnButtonMove() => m_vData?.ExecByMessageBox(CreateEventDelegate(this, nameof(OnExec)));

    [Harmless]
    public void OnExec() => m_vData?.Exec();
}
