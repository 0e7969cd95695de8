namespace Orvane.Game;

/// <summary>
/// Explains why the game cannot start or continue, for example because the service does not answer. The caller waits
/// for <see cref="IsAnswered"/> and then tries again.
/// </summary>
public sealed class ServiceErrorScreen : Component
{
    public const string SceneName = "ui_scene_start_trouble";

    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/BuiltIn/trouble";

    /// <summary>The window with the message. Hidden while the game tries again.</summary>
    public SceneObject? m_vBoard;

    /// <summary>Shown while the game tries again.</summary>
    public SceneObject? m_vWaiting;

    /// <summary>Tells the player what has happened and what they can do.</summary>
    public Label? m_vAdvice;

    /// <summary>The technical reason, for people who help the player.</summary>
    public Label? m_vDetail;

    /// <summary>The button that tries again without changing anything.</summary>
    public SceneObject? m_vRetry;

    /// <summary>
    /// The button that changes something before trying again, such as replacing a damaged file. Shown instead of
    /// <see cref="m_vRetry"/>.
    /// </summary>
    public SceneObject? m_vAlternative;

    /// <summary>The caption of <see cref="m_vAlternative"/>.</summary>
    public LocalizedLabel? m_vAlternativeCaption;

    /// <summary>True once the player has pressed one of the buttons that try again.</summary>
    public bool IsAnswered { get; private set; }

    /// <summary>Shows the message, and waits for the player's answer.</summary>
    /// <param name="advice">Tells the player what has happened and what they can do.</param>
    /// <param name="detail">The technical reason.</param>
    /// <param name="remedyKey">
    /// Text key for the button that changes something before trying again. Null if the player can only try again.
    /// </param>
    public void Show(string advice, string detail, string? remedyKey = null)
    {
        m_vAdvice.OrNull()?.Text = advice;
        m_vDetail.OrNull()?.Text = detail;
        m_vAlternativeCaption.OrNull()?.Key = remedyKey;
        m_vRetry.OrNull()?.SetActive(remedyKey == null);
        m_vAlternative.OrNull()?.SetActive(remedyKey != null);
        SetAnswered(false);
    }

    public void TryAgain() => SetAnswered(true);

    public void Quit() => Client.Current.RequestQuit();

    private void SetAnswered(bool isAnswered)
    {
        IsAnswered = isAnswered;
        m_vBoard.OrNull()?.SetActive(!isAnswered);
        m_vWaiting.OrNull()?.SetActive(isAnswered);
    }
}
