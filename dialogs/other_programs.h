#pragma once

class YControl;
class YString;

// What the person's browser and mail program are for. Who has none is told where to go instead.
void OpenPage(YControl& owner, const YString& address);
void SendMailToMaker(YControl& owner);
