namespace Orvane.Game;

/// <summary>
/// A row in the list of places where a resource is available. It shows the name of the place and the player's dungeon
/// keys for it, and has a button that goes there.
/// </summary>
public class KQ_LinkResourceItemCtrl : ModeRow
{
    /// <summary>The labels, by <see cref="KQ_Label"/>. Those for the dungeon keys are hidden at first.</summary>
    public Label?[]? m_vLabel;

    /// <summary>The sprites, by <see cref="KQ_Sprite"/>. The icon of the dungeon key is hidden at first.</summary>
    public Sprite?[]? m_vSprite;

    /// <summary>
    /// The picture of each kind of stage, by <see cref="KQ_StageType"/>. The shop uses that of the layout.
    /// </summary>
    [AssetName(typeof(Drawing))]
    public string[] m_vStagePictures = [];

    private KQ_LinkResourceData? m_vData;

    public enum KQ_Label
    {
        title,

        /// <summary>Shown if the player cannot have more dungeon keys.</summary>
        max,

        /// <summary>The number of dungeon keys.</summary>
        count_resource,

        /// <summary>The caption of the button.</summary>
        button,
    }

    public enum KQ_Sprite
    {
        icon_resource,
        place,
    }

    public Label? GetLabel(KQ_Label eLabel) => m_vLabel.At((int)eLabel);

    public Sprite? GetSprite(KQ_Sprite eSprite) => m_vSprite.At((int)eSprite);

    /// <summary>Shows a place where the player can get a resource: a page of the shop, or a kind of stage.</summary>
    public void ResetItem(KQ_LinkResourceData? vData)
    {
        if (vData == null)
            return;

        m_vData = vData;

        // A page of the shop has no stage type, so its button always says "Move".
        ShowMoveCaption(GetLabel(KQ_Label.button), KQ_LinkResourceData.ScheduleWhileClosed(vData.a_eStageType));
        var bIsInShop = vData.a_iShopTabType >= 0;
        if (bIsInShop)
            ResetFormatKEY(GetLabel(KQ_Label.title), KQ_LinkResourceData.m_strShopKEY);
        else
            ShowStage(vData);
    }

    /// <summary>Shows name and picture of a kind of stage, and the dungeon keys that the player has for it.</summary>
    private void ShowStage(KQ_LinkResourceData vData)
    {
        ResetFormatKEY(GetLabel(KQ_Label.title), KQ_StageData.GetTitleKey(vData.a_eStageType));
        GetSprite(KQ_Sprite.place).OrNull()?.SpriteName = m_vStagePictures.ElementAtOrDefault(vData.a_iStageType);
        ResetLabel(vData.a_eStageType);
    }

    public override void Redraw() => ResetItem(m_vData);

    /// <summary>Shows the dungeon keys for this kind of stage, if it needs any.</summary>
    public void ResetLabel(KQ_StageType eType)
    {
        if (DungeonKeyOf(eType) is { } eKey)
            SetContentsKey(eKey);
    }

    public void SetContentsKey(KQ_ResourceType eType) =>
        ShowDungeonKeys(
            eType,
            GetSprite(KQ_Sprite.icon_resource),
            GetLabel(KQ_Label.count_resource),
            GetLabel(KQ_Label.max)
        );

    public void OnButtonMove() => m_vData?.ExecByMessageBox(CreateEventDelegate(this, nameof(OnExec)));

    public void OnExec() => m_vData?.Exec();
}
