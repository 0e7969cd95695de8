namespace Orvane.Testing;

/// <summary>Reads and answers message boxes by their text keys, in any language.</summary>
public static class MessageBoxSteps
{
    public static T WaitForMessageBox<T>(this T client, string messageKey)
        where T : TestClient
    {
        // If the message is a format, only the text before its first value is compared.
        client.WaitFor(
            () => client.Shows(Localization.Get(messageKey).Split('{')[0]),
            frames: 3000,
            what: $"the box \"{messageKey}\""
        );
        return client;
    }

    /// <summary>
    /// Waits for the message box, taps the button with this caption, and waits until the box has closed.
    /// </summary>
    public static T AnswerMessageBox<T>(this T client, string messageKey, string captionKey)
        where T : TestClient
    {
        client.WaitForMessageBox(messageKey);
        string caption = Localization.Get(captionKey);
        client.WaitFor(() => client.CanTap(caption), what: $"the button \"{caption}\"");
        var button = client.Widget(caption);
        client.Tap(button);
        client.WaitFor(() => !button.Exists(), what: $"the box \"{messageKey}\" to close");
        return client;
    }
}
