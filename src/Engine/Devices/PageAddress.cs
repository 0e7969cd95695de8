using System.Diagnostics.CodeAnalysis;
using System.Net;
using System.Text;
using System.Text.RegularExpressions;

namespace Orvane.Engine;

/// <summary>
/// What may be opened as a page: a web address, or one of the game's own such as "Pages/en/status.html". Those are
/// files among the shipped content, so they open while the service is down and after the game has quit.
/// </summary>
public static partial class PageAddress
{
    public const string OwnFolder = "Pages/";

    public static bool IsWeb(string address, [NotNullWhen(true)] out Uri? page) =>
        Uri.TryCreate(address, UriKind.Absolute, out page)
        && (page.Scheme == Uri.UriSchemeHttps || page.Scheme == Uri.UriSchemeHttp);

    /// <summary>
    /// Null for anything else: addresses also come from the service, and a desktop runs a program as readily as a page.
    /// </summary>
    public static Uri? Resolve(string address)
    {
        if (OwnPage().Match(address) is not { Success: true } own)
            return IsWeb(address, out var page) ? page : null;
        string file = Path.GetFullPath(Path.Join(Device.Current.ShippedFolder, own.Value));
        return File.Exists(file) ? new UriBuilder(Uri.UriSchemeFile, "") { Path = file }.Uri : null;
    }

    /// <summary>What to call the page. The query stays out of it: it may carry the account's id.</summary>
    public static string NameOf(Uri page) =>
        page.IsFile
            ? Title().Match(File.ReadAllText(page.LocalPath)).Value
            : page.Host + page.AbsolutePath.TrimEnd('/');

    /// <summary>One of the game's own pages as a label's text, without its name; null for any other.</summary>
    public static string? TextOf(Uri page)
    {
        if (!page.IsFile)
            return null;
        var text = new StringBuilder();
        foreach (Match part in Part().Matches(File.ReadAllText(page.LocalPath)))
        {
            string words = ColourTags.Escape(
                WebUtility.HtmlDecode(Spaces().Replace(Tag().Replace(part.Groups["words"].Value, ""), " "))
            );
            text.Append(
                part.Groups["kind"].Value switch
                {
                    "h2" => $"\n[FBE2A8]{words}[-]\n",
                    "li" => $"•  {words}\n",
                    _ => $"{words}\n",
                }
            );
        }

        return text.ToString().Trim('\n');
    }

    [GeneratedRegex($@"^{OwnFolder}(\w+/)*\w+\.html(?=\?|\z)")]
    private static partial Regex OwnPage();

    [GeneratedRegex("(?<=<title>)[^<]*")]
    private static partial Regex Title();

    [GeneratedRegex("<(?<kind>h2|p|li)>(?<words>.*?)</\\k<kind>>", RegexOptions.Singleline)]
    private static partial Regex Part();

    [GeneratedRegex("<[^>]*>")]
    private static partial Regex Tag();

    [GeneratedRegex(@"\s+")]
    private static partial Regex Spaces();
}
