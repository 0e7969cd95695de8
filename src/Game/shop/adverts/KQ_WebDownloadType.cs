namespace Orvane.Game;

/// <summary>The kinds of pictures, links and files that the service offers for download.</summary>
public enum KQ_WebDownloadType
{
    banner = 0,
    package = 1,
    button_img = 2,
    town_popup = 3,
    town_package = 4,
    vip_url = 5,
    normal_url = 6,
    shop_popup = 7,
    localization = 101,
    count = 102,
}
