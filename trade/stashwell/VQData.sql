-- The template of each account's basket database, and of the history that all accounts share.
-- The ids of trades, their lines and their orders repeat from day to day and from account to account.

CREATE TABLE BasketMain (
  BasketID INTEGER PRIMARY KEY, FundAccount TEXT, CreateDate INTEGER, BasketName TEXT, Remark TEXT);

CREATE TABLE BasketDetail (
  BasketDetailID INTEGER PRIMARY KEY, BasketID INTEGER, StockCode TEXT, StockName TEXT, ExchangeType INTEGER,
  EntrustAmount INTEGER, Ratio INTEGER, AbsRatio REAL, EntrustBS INTEGER);

CREATE TABLE BasketProcessMain (
  TradeID INTEGER, BasketName TEXT, TradeDate INTEGER, TradeTime INTEGER, TradeEndTime INTEGER, FundAccount TEXT,
  ValueProgress INTEGER, EntrustPercent INTEGER, TradeUnit TEXT, PriceType INTEGER, PricePYUnit INTEGER, PricePY REAL,
  TradeType INTEGER, EntrustPiece INTEGER, EntrustBS INTEGER, EntrustCount INTEGER, BusinessBalance REAL,
  SellBalance REAL,
  PRIMARY KEY (TradeID, TradeDate, FundAccount));

CREATE TABLE BasketProcessDetail (
  ProcessID INTEGER, TradeID INTEGER, TradeDate INTEGER, FundAccount TEXT, BasketDetailID INTEGER, StockCode TEXT,
  StockName TEXT, ExchangeType INTEGER, Ratio INTEGER, AbsRatio REAL, PieceAmount INTEGER, NeedEntrustAmount INTEGER,
  BusinessAmount INTEGER, BusinessBalance REAL, WaitEntrustAmount INTEGER, UseHold INTEGER, SelectFlag INTEGER,
  TotalNeedEntrustAmount INTEGER, EntrustBS INTEGER,
  PRIMARY KEY (ProcessID, TradeDate, FundAccount));

CREATE TABLE BasketEntrustDetail (
  EntrustID INTEGER, TradeID INTEGER, TradeDate INTEGER, FundAccount TEXT, ProcessID INTEGER, TradeUnit TEXT,
  EntrustNo TEXT, StockCode TEXT, StockName TEXT, ExchangeType TEXT, EntrustBS INTEGER, EntrustPrice REAL,
  EntrustAmount INTEGER, CancelAmount INTEGER, BusinessPrice REAL, BusinessAmount INTEGER, BusinessBalance REAL,
  EntrustStatus TEXT, EntrustProp TEXT,
  PRIMARY KEY (EntrustID, TradeDate, FundAccount));

-- The last id given to a basket, a constituent, a trade, a line and an order.
CREATE TABLE TradeMaxNo (MaxType INTEGER PRIMARY KEY, MaxNo INTEGER);
INSERT INTO TradeMaxNo VALUES (1001, 0), (1002, 0), (1003, 0), (1004, 0), (1005, 0);
