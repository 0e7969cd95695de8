namespace Orvane.Content;

/// <summary>
/// Finds pictures of keys without a <see cref="Keycap"/>. They would show the same key to all players, although some
/// have another keyboard or a gamepad.
/// </summary>
internal static class KeycapCheck
{
    /// <summary>Returns a message for each wrong picture of a key in a layout.</summary>
    public static IEnumerable<string> FindMistakes(SceneObject layout) =>
        from sprite in layout.FindAll<Sprite>(alsoInactive: true)
        where sprite.SpriteName == "keycap" && !sprite.Owner.Get<Keycap>().Exists()
        select $"\"{sprite.Owner.Name}\" shows the same key to all players: use a <keycap> instead";
}
